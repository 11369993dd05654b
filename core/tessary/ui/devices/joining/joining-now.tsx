import { KeyPicture } from '#packages/parts/src/key-picture/index.ts'
import { Card, Press, Pulse } from '#packages/ui'
import { pressesOf, useTessary } from '../../views.ts'
import { CarryLink } from '../pairing/carry-link.tsx'
import type { DevicesView } from '../views.ts'

/** This computer waits to be signed in on another. */
export function JoiningNow({ joining }: { joining: NonNullable<DevicesView['joining']> }) {
  const press = pressesOf(useTessary())
  const { state, link, mac, by = 'your other computer' } = joining
  const isOffered = state === 'pasted' || joining.pasted
  return (
    <Card title={`Signing in as @${joining.handle}`}>
      {link && !isOffered && (
        <>
          <p className="tessary-plain">
            On your other computer, open The Tessary, Devices, Add a device, and paste this link.
          </p>
          <CarryLink link={link} label="Link for your other computer" />
        </>
      )}
      {isOffered && <p className="tessary-plain">Now say yes on {by}.</p>}
      <p className="tessary-quiet">This is the picture of this computer, to be seen there too:</p>
      <KeyPicture of={mac} label="This computer’s picture" />
      <Pulse>Waiting for {by}</Pulse>
      <div className="tessary-row">
        <Press label="Stop" onPress={() => press(['join', 'link', 'stop'])} />
      </div>
    </Card>
  )
}

import { Btn, Card } from '#packages/ui'
import { DEVICES } from '../../places.ts'
import { deviceName, kindWords } from '../device-words.ts'
import type { PairingShown } from './words.ts'

/** The device that came last, until another is added. */
export function Joined(props: {
  device: NonNullable<PairingShown['joined']>
  go(route: string): void
}) {
  const { device, go } = props
  return (
    <Card title={`${deviceName(device)} is one of your devices now.`}>
      <p className="tessary-quiet">
        {kindWords(device)}.{' '}
        {device.kind === 'mac' && 'Your people, groups and chats are on their way to it.'}
      </p>
      <div className="tessary-row">
        <Btn onClick={() => go(DEVICES)}>See your devices</Btn>
      </div>
    </Card>
  )
}

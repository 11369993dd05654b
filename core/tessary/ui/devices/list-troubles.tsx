import type { ReactNode } from 'react'
import { count } from '#packages/contracts'
import { Press } from '#packages/ui'
import { pressesOf, type TessaryView, useTessary } from '../views.ts'

/** What keeps this computer off its person’s list, or makes that list doubtful. */
export function ListTroubles({ view }: { view: TessaryView }) {
  const { handle, removed, deleted, clock, chain, key } = view
  return (
    <>
      {deleted && (
        <Trouble>@{handle} was deleted. What you have here stays until you leave.</Trouble>
      )}
      {removed && (
        <Trouble>
          This computer was taken off your list by {removed.by}. It gets no new messages.
        </Trouble>
      )}
      {key === 'missing' && <MissingKey />}
      {clock && (
        <Trouble>
          This computer’s clock is {count(Math.abs(clock.minutes), 'minute')}{' '}
          {clock.minutes > 0 ? 'ahead' : 'behind'}, so the server doesn’t take what it sends. Set it
          right.
        </Trouble>
      )}
      {chain?.fork && <Trouble>Your list on the server is another than here: {chain.fork}</Trouble>}
    </>
  )
}

function Trouble({ children }: { children: ReactNode }) {
  return (
    <p className="tessary-doubt" role="alert">
      {children}
    </p>
  )
}

function MissingKey() {
  const press = pressesOf(useTessary())
  return (
    <div className="tessary-dev-trouble">
      <Trouble>
        The key of this computer can’t be read, so it can’t sign or open messages. It may only be
        locked: unlock your keychain, then look again.
      </Trouble>
      <Press label="Look again" onPress={() => press(['key', 'look'])} />
    </div>
  )
}

import { useState } from 'react'
import { Btn, type Reading, Sure, when } from '#packages/ui'
import { dayWords } from '../day-words.ts'
import { momentWords } from '../moment-words.ts'
import { groupLine } from '../people/talks.ts'
import { type Group, pressesOf, type TessaryView } from '../views.ts'
import { AskIn } from './ask-in.tsx'
import { changeWords } from './group-words.ts'
import { Members } from './members.tsx'
import { RenameGroup } from './rename-group.tsx'

type Open = 'rename' | 'ask' | 'leave'

/** One group: who is in it, what changed, and what an admin may do. */
export function GroupSide(props: {
  group: Group
  view: TessaryView
  reading: Reading<TessaryView>
  go(route: string): void
}) {
  const { group, view, reading, go } = props
  const press = pressesOf(reading)
  const [open, setOpen] = useState<Open>()
  const close = () => setOpen(undefined)
  const { id, name, state, admin, frozen, since, changes, out } = group
  const isIn = state === 'in'
  const canChange = isIn && admin && !frozen
  return (
    <div className="tessary-side">
      <header>
        <div>
          <h2>{name}</h2>
          <p>
            {groupLine(group)}, here since {dayWords(since)}
          </p>
        </div>
      </header>
      {frozen && isIn && (
        <p className="tessary-doubt">Every admin is gone: one can write here or leave, no more.</p>
      )}
      {out && state === 'removed' && (
        <p className="tessary-plain">
          {out.byName} took you out, {momentWords(out.at)}.
        </p>
      )}
      <Members group={group} press={press} canChange={canChange} go={go} />
      {canChange && (
        <div className="tessary-row">
          <Btn kind="sm" onClick={() => setOpen('ask')}>
            Ask somebody in
          </Btn>
          <Btn kind="quiet sm" onClick={() => setOpen('rename')}>
            Rename
          </Btn>
        </div>
      )}
      <details className="tessary-changes">
        <summary>What changed</summary>
        <ol>
          {changes.map((change) => (
            <li key={change.seq}>
              {changeWords(change)}
              <time>{when(change.at)}</time>
            </li>
          ))}
        </ol>
      </details>
      {isIn && (
        <footer>
          <Btn kind="quiet sm" onClick={() => setOpen('leave')}>
            Leave the group
          </Btn>
        </footer>
      )}
      {open === 'rename' && <RenameGroup group={group} press={press} onClose={close} />}
      {open === 'ask' && <AskIn group={group} view={view} press={press} onClose={close} />}
      {open === 'leave' && (
        <Sure
          title={`Leave ${name}?`}
          yes="Leave"
          onYes={() => press(['groups', id, 'leave'])}
          onClose={close}
        >
          <p className="tessary-plain">
            What was said stays here to read. Only an admin can ask you in again.
          </p>
        </Sure>
      )}
    </div>
  )
}

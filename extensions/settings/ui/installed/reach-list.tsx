import type { Declares } from '#packages/engine'
import { Pill } from '#packages/ui'
import { reachesOf } from './reaches.ts'

/** What an extension may do and reach. What it didn’t ask for before is marked. */
export function ReachList(props: { declares: Declares; agreed?: Declares; open: boolean }) {
  const { declares, agreed, open } = props
  const reaches = reachesOf(declares, agreed)
  const more = reaches.filter(({ isNew }) => isNew).length
  if (reaches.length === 0) return <p className="settings-quiet">It reaches nothing.</p>
  return (
    <details open={open}>
      <summary>{more > 0 ? 'It asks for more than before' : 'What it may do'}</summary>
      <ul className="settings-reaches">
        {reaches.map(({ id, words, line, isNew }) => (
          <li key={id}>
            <span>
              {words}
              {line && <small>{line}</small>}
            </span>
            {isNew && <Pill tone="warn">New</Pill>}
          </li>
        ))}
      </ul>
    </details>
  )
}

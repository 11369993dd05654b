import { count } from '#packages/contracts'
import { Me, Reply } from '#packages/parts/src/chat/index.ts'
import { MARKS, Mark } from '#packages/ui'
import type { ThreadWords } from '../../engine/types/making.ts'
import { Shot } from './shot.tsx'
import type { Line, MakingTurn, TurnPart } from './turns.ts'

interface Pictures {
  /** Whose screen they show. */
  name: string
  /** The key of the one that shows it as it is; those before are small. */
  latest?: string
}

/** One request: the person’s words, what came of them, and the answer. */
export function Turn({ turn, ...pictures }: Pictures & { turn: MakingTurn }) {
  const { opening, parts, reply } = turn
  return (
    <>
      {opening && <Me>{opening.text}</Me>}
      {parts.map((part) => (
        <Part key={part.key} part={part} {...pictures} />
      ))}
      {reply && <Reply>{reply.text}</Reply>}
    </>
  )
}

function Part({ part, name, latest }: Pictures & { part: TurnPart }) {
  if (part.kind === 'steer') return <Steer words={part.words} />
  if (part.kind === 'lines') {
    return (
      <ul className="apps-lines">
        {part.lines.map((line) => (
          <Milestone key={line.key} line={line} />
        ))}
      </ul>
    )
  }
  const { look, picture } = part
  return (
    <figure className={part.key === latest ? 'apps-look' : 'apps-look earlier'}>
      <Shot picture={picture} name={name} />
      {look.why && <figcaption>{look.why}</figcaption>}
    </figure>
  )
}

const DID = { made: MARKS.PLUS, changed: MARKS.PENCIL, out: MARKS.TRASH, failed: MARKS.WARNING }

function Milestone({ line: { did, words, why } }: { line: Line }) {
  return (
    <li className={did}>
      <Mark mark={DID[did]} size={12} />
      <span>
        {words}
        {why && <small>{why}</small>}
      </span>
    </li>
  )
}

/** Words that came while it was being made. */
function Steer({ words: { text, steer } }: { words: ThreadWords }) {
  const { step, next } = steer ?? {}
  const when = step === undefined ? 'Not read yet' : `Read after ${count(step, 'step')}`
  return (
    <div className="apps-steer">
      <Me>{text}</Me>
      <small>{next ? 'For the next turn' : when}</small>
    </div>
  )
}

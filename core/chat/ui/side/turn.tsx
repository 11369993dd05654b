import { Fragment, useState } from 'react'
import { Btn, Logo, When } from '#packages/ui'
import type { ChatTurnTrace } from '../../engine/trace/read-turns.ts'
import type { ChatView } from '../../engine/view/types.ts'
import { SentToModel } from './sent-to-model.tsx'
import { factsOfTurn } from './turn-facts.ts'
import { TurnLineOf } from './turn-line.tsx'
import { linesOfTurn } from './turn-lines.ts'

/** One turn: what it took as a whole, then what happened in it. */
export function Turn(props: { turn: ChatTurnTrace; chat: ChatView; isLast: boolean }) {
  const { turn, chat, isLast } = props
  const [open, setOpen] = useState(isLast)
  const { n, asked: words, woke, started } = turn
  return (
    <details
      className="chat-turn"
      open={open}
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
    >
      <summary className="chat-turn-head">
        {woke && <Logo id={woke.app} size={14} />}
        <span className="chat-turn-words">{woke?.text ?? words}</span>
        <small className="chat-quiet">
          {n} · <When at={started} />
        </small>
      </summary>
      {open && <TurnOpened turn={turn} chat={chat} />}
    </details>
  )
}

function TurnOpened({ turn, chat }: { turn: ChatTurnTrace; chat: ChatView }) {
  const [reads, setReads] = useState(false)
  const names = new Map(chat.made.map(({ id, name }) => [id, name]))
  return (
    <>
      <dl className="k-facts">
        {factsOfTurn(turn).map(({ label, value, logo }) => (
          <Fragment key={label}>
            <dt>{label}</dt>
            <dd>
              {logo && <Logo id={logo} size={12} />} {value}
            </dd>
          </Fragment>
        ))}
      </dl>
      <ol className="chat-lines">
        {linesOfTurn(turn, names).map((line, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines are only ever added at the end
          <TurnLineOf key={at} line={line} chat={chat.id} n={turn.n} />
        ))}
      </ol>
      {!turn.pressed && (
        <Btn kind="sm" onClick={() => setReads(true)}>
          What the model was sent
        </Btn>
      )}
      {reads && <SentToModel chat={chat.id} n={turn.n} onClose={() => setReads(false)} />}
    </>
  )
}

import { inWords } from '#packages/contracts'
import { Failed, usePress } from '#packages/ui'
import type { MessageShown } from '../views.ts'
import type { TalkAround } from './talk.ts'

/** What people answered with one sign. A press adds one’s own, or takes it back. */
export function Reactions({ message, talk }: { message: MessageShown; talk: TalkAround }) {
  const { press, busy, problem } = usePress()
  const { id, mine: isMine, reactions } = message
  const { presses, who, onReply } = talk
  if (!reactions) return
  return (
    <div className="tessary-reactions">
      {reactions.map(({ emoji, count, mine, who: handles }) => {
        const names = inWords(handles.map((handle) => who(handle).name))
        return (
          <button
            key={emoji}
            type="button"
            aria-pressed={mine}
            aria-label={`${emoji} from ${names}`}
            title={names}
            disabled={busy || isMine || !onReply}
            onClick={() => press(() => presses.react(id, emoji))}
          >
            {emoji}
            {count > 1 && <span>{count}</span>}
          </button>
        )
      })}
      <Failed problem={problem} />
    </div>
  )
}

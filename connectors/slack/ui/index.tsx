import './slack.css'
import type { InboxView } from '#packages/engine'
import {
  Message,
  type MessageShown,
  PressPick,
  type ServiceViewProps,
} from '#packages/parts/src/message/index.ts'
import { Failed, Press, usePress } from '#packages/ui'

interface Reaction {
  emoji: string
  count: number
  /** Who reacted so. */
  by?: string
  mine?: true
}

/** What `inbox/slack-view.ts` makes of a thread or a direct message. */
interface SlackShown extends InboxView {
  messages: (MessageShown & { id: string; reactions: Reaction[] })[]
}

/** Those that answer a message at work. Slack has all others. */
const EMOJI = ['👍', '✅', '👀', '🎉', '❤️', '🙏', '😄']

/** A thread or a direct message, with its reactions. */
export default function SlackMessages({ view, press }: ServiceViewProps) {
  const { messages, presses = {} } = view as SlackShown
  const react = (message: string, emoji: string) => press('react', { message, emoji })
  return (
    <section className="slack-messages">
      {messages.map(({ id, reactions, ...message }) => (
        <Message key={id} message={message}>
          <Reactions reactions={reactions} react={presses.react && ((emoji) => react(id, emoji))} />
        </Message>
      ))}
      {presses.unread && (
        <div className="p-presses">
          <Press label="Mark unread in Slack" kind="sm" onPress={() => press('unread')} />
        </div>
      )}
    </section>
  )
}

/** How people reacted to a message; pressed, the person reacts so too. */
function Reactions(props: {
  reactions: readonly Reaction[]
  react?(emoji: string): Promise<unknown>
}) {
  const { reactions, react } = props
  const { press, busy, problem } = usePress()
  if (reactions.length === 0 && !react) return
  return (
    <>
      <div className="slack-reactions">
        {reactions.map(({ emoji, count, by, mine }) => (
          <button
            key={emoji}
            type="button"
            className={mine ? 'mine' : undefined}
            title={by}
            aria-label={`${emoji} ${count}${mine ? ', yours too' : ''}`}
            disabled={mine || !react || busy}
            onClick={() => react && press(() => react(emoji))}
          >
            {emoji} {count}
          </button>
        ))}
        {react && (
          <PressPick
            label="React"
            choices={EMOJI.map((emoji) => ({ id: emoji, label: emoji }))}
            onPick={(choice) => react(choice.id)}
          />
        )}
      </div>
      <Failed problem={problem} />
    </>
  )
}

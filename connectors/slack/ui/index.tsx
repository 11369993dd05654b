import './slack.css'
import type { InboxView } from '#packages/engine'
import {
  Message,
  type MessageShown,
  PressPick,
  type ServiceViewProps,
} from '#packages/parts/src/message/index.ts'
import { Press } from '#packages/ui'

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
    <section>
      {messages.map(({ id, reactions, ...message }) => (
        <Message key={id} message={message}>
          {(reactions.length > 0 || presses.react) && (
            <div className="slack-reactions">
              {reactions.map(({ emoji, count, by, mine }) => (
                <button
                  key={emoji}
                  type="button"
                  className={mine ? 'mine' : undefined}
                  title={by}
                  aria-label={`${emoji} ${count}${mine ? ', yours too' : ''}`}
                  disabled={mine || !presses.react}
                  onClick={() => void react(id, emoji).catch(() => {})}
                >
                  {emoji} {count}
                </button>
              ))}
              {presses.react && (
                <PressPick
                  label="React"
                  choices={EMOJI.map((emoji) => ({ id: emoji, label: emoji }))}
                  onPick={(choice) => react(id, choice.id)}
                />
              )}
            </div>
          )}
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

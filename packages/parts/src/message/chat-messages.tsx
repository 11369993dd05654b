import type { InboxView, ShownAttachment } from '#packages/engine'
import { Message, type Person } from './message.tsx'
import type { ServiceViewProps } from './service-view.ts'

/** What `chatView` makes of a chat. */
interface ChatShown extends InboxView {
  who: Person
  /** What stands under the chat’s name. */
  line: string
  group: boolean
  messages: {
    id: string
    mine: boolean
    at: number
    text: string
    /** In a group, who wrote it. */
    who?: Person
    attachments?: ShownAttachment[]
    fresh?: true
  }[]
}

/** A chat of a messenger, whose messages were all kept. */
export function ChatMessages({ view }: ServiceViewProps) {
  const { who, line, messages } = view as ChatShown
  return (
    <section aria-label={who.name}>
      {line && <p className="p-message-about">{line}</p>}
      {messages.map((message) => (
        <Message
          key={message.id}
          message={{
            ...message,
            who: message.mine ? { name: 'You', you: true } : (message.who ?? who),
          }}
        />
      ))}
    </section>
  )
}

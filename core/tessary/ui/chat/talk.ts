import type { Who } from '../people/who.ts'
import type { MessageShown, TessaryView } from '../views.ts'
import type { ChatPresses } from './chat-presses.ts'

/** What each message of a chat needs of it. */
export interface TalkAround {
  presses: ChatPresses
  who(handle: string): Who
  view: TessaryView
  /** Scrolls to a message of the chat. */
  seek(id: string): void
  /** Absent where nothing can be written. */
  onReply?(message: MessageShown): void
}

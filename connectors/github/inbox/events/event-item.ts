import type { MessagePerson } from '#packages/engine'
import { reasonOf } from '../../notifications/reasons.ts'

/** A kept message as automations see it. */
export interface EventItem {
  /** The reader’s own id. */
  ref: string
  thread: string
  text: string
  kind: string
  at: number
  from: MessagePerson
  subject?: string
  story?: string
  people?: MessagePerson[]
  over?: 'merged' | 'closed'
  /** It is the first of its story. */
  opens: boolean
  /** The time of the message before it in its story. */
  after?: number
}

/** Why GitHub sent a notification. A comment may hold the same words, by anyone. */
export function noticeReason({ ref, text }: EventItem): string | undefined {
  return ref.startsWith('notification:') ? reasonOf(text) : undefined
}

/** The account’s person, as the Inbox knows them. */
export interface You {
  id?: string
  name?: string
}

import type { MessagePerson } from '#packages/engine'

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

/** The account’s person, as the Inbox knows them. */
export interface You {
  id?: string
  name?: string
}

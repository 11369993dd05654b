/* What is read of Telegram’s answers: https://core.telegram.org/bots/api */

export interface Answer<Result> {
  ok: boolean
  result: Result
  /** Why it isn’t `ok`. */
  description?: string
}

export interface Person {
  id: number
  username?: string
  first_name?: string
  last_name?: string
}

export interface Bot extends Person {
  can_join_groups?: boolean
  can_read_all_group_messages?: boolean
}

export interface Chat extends Person {
  type: 'private' | 'group' | 'supergroup' | 'channel'
  title?: string
}

export interface Message {
  message_id: number
  /** In seconds. */
  date: number
  chat: Chat
  /** Absent on a channel’s posts. */
  from?: Person
  text?: string
  caption?: string
  poll?: { question?: string }
  [carried: string]: unknown
}

export interface Update {
  /** Rises by the time it came. */
  update_id: number
  message?: Message
  channel_post?: Message
}

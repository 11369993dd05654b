/*
 * Slack’s records, as far as they are read: https://docs.slack.dev/reference/objects
 */

export interface SlackUser {
  id: string
  /** The handle, without "@". */
  name?: string
  real_name?: string
  deleted?: boolean
  is_bot?: boolean
  tz_label?: string
  profile?: {
    display_name?: string
    real_name?: string
    title?: string
    email?: string
    image_72?: string
    image_192?: string
    /** False for the picture that Slack draws itself. */
    is_custom_image?: boolean
  }
}

export interface SlackConversation {
  id: string
  name?: string
  is_im?: boolean
  is_mpim?: boolean
  is_private?: boolean
  /** Whom a direct message is with. */
  user?: string
  purpose?: { value?: string }
  topic?: { value?: string }
  last_read?: string
}

export interface SlackMessage {
  /** Names the message within its conversation: seconds, a point and six digits. */
  ts?: string
  user?: string
  username?: string
  bot_id?: string
  bot_profile?: { name?: string }
  subtype?: string
  text?: string | null
  files?: unknown
  /** Its link previews. */
  attachments?: unknown
  reactions?: { name?: string; count?: number; users?: string[] }[]
  reply_count?: number
}

/** A message as the search finds it. */
export interface SlackMatch extends SlackMessage {
  channel?: SlackConversation
  permalink?: string
  upload?: boolean
}

export interface Paged {
  has_more?: boolean
  response_metadata?: { next_cursor?: string }
}

export type Messages = Paged & { messages?: SlackMessage[] }

export interface Found {
  messages?: {
    matches?: SlackMatch[]
    total?: number
    paging?: { pages?: number; total?: number }
    pagination?: { page_count?: number }
  }
}

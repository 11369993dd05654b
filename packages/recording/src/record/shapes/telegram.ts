import { isRecord, present } from '#packages/contracts'
import type { Mask } from '../../types/index.ts'
import { chatWords, onTable, plainFields, recordsIn } from './on-table.ts'

/*
 * Answers of Telegram’s Bot API with the chats and people of the mask’s table alone:
 * https://core.telegram.org/bots/api
 */

export const TELEGRAM_READS = ['getMe', 'getUpdates', 'getChat']

/** The first that an update holds is what it tells. */
const UPDATE_MESSAGES = ['message', 'edited_message', 'channel_post', 'edited_channel_post']

/** A message with any of these is more than words. */
const MEDIA = [
  'photo',
  'video',
  'voice',
  'audio',
  'document',
  'sticker',
  'animation',
  'video_note',
  'contact',
  'location',
  'venue',
  'poll',
  'dice',
  'game',
  'story',
  'paid_media',
  'invoice',
  'new_chat_photo',
]

const NAMES = ['title', 'username', 'first_name', 'last_name']

const BOT = ['is_bot', 'can_join_groups', 'can_read_all_group_messages', 'supports_inline_queries']

export function telegramAnswer(method: string, body: unknown, mask: Mask): unknown {
  if (!isRecord(body) || body.ok !== true) return body
  const { result } = body
  if (method === 'getUpdates') {
    const updates = recordsIn(result).map((update) => telegramUpdate(update, mask))
    return { ok: true, result: updates.filter((update) => update !== undefined) }
  }
  if (method === 'getMe') return { ok: true, result: telegramPerson(result, BOT, mask) }
  if (method !== 'getChat') return { ok: true, result: null }
  if (isRecord(result) && mask.chat(result.id)) {
    return { ok: true, result: telegramPerson(result, ['type'], mask) }
  }
  return { ok: false, error_code: 400, description: 'Bad Request: chat not found' }
}

function telegramUpdate(update: Record<string, unknown>, mask: Mask): object | undefined {
  const kind = UPDATE_MESSAGES.find((name) => update[name] !== undefined)
  if (kind === undefined) return undefined
  const message = telegramMessage(update[kind], mask)
  return message && { update_id: update.update_id, [kind]: message }
}

/** Undefined for one that isn’t let in. */
function telegramMessage(message: unknown, mask: Mask): object | undefined {
  if (!isRecord(message) || !isRecord(message.chat)) return undefined
  const { message_id, date, chat, edit_date, from, text, entities, reply_to_message } = message
  const row = mask.chat(chat.id)
  const isMedia = MEDIA.some((field) => message[field] !== undefined)
  if (!row || isMedia || typeof text !== 'string') return undefined
  if (isRecord(from) && !mask.has(from.id)) return undefined

  return present({
    message_id,
    date,
    chat: telegramPerson(chat, ['type'], mask),
    edit_date: typeof edit_date === 'number' ? edit_date : undefined,
    from: from === undefined ? undefined : telegramPerson(from, ['is_bot'], mask),
    text: chatWords(row, text),
    entities: row.words === 'keep' && Array.isArray(entities) ? plainEntities(entities) : undefined,
    reply_to_message: telegramMessage(reply_to_message, mask),
  })
}

/** Which words are bold and the like, without those that lead to somebody. */
function plainEntities(entities: unknown[]): object[] {
  return recordsIn(entities)
    .filter(({ user, url }) => user === undefined && url === undefined)
    .map(({ type, offset, length }) => ({ type, offset, length }))
}

/** A person or a chat. */
function telegramPerson(value: unknown, plain: string[], mask: Mask): object {
  if (!isRecord(value)) return {}
  return {
    ...(mask.has(value.id) && { id: value.id }),
    ...plainFields(value, plain),
    ...onTable(value, NAMES, mask),
  }
}

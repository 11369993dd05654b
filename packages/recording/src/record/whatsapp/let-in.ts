import { isRecord, present } from '#packages/contracts'
import type { Mask, MaskRow } from '../../types/index.ts'
import { chatWords, onTable } from '../shapes/on-table.ts'

/* What of WhatsApp’s messages, chats and contacts the mask’s table lets in; undefined for the rest. */

const MEDIA =
  /^(?:image|video|audio|document|documentWithCaption|sticker|contact|contactsArray|location|liveLocation|ptv|poll\w*|event|product|order|groupInvite|lottieSticker|album)Message$/

export function waMessage(message: Record<string, unknown>, mask: Mask): object | undefined {
  const { key } = message
  const row = isRecord(key) && chatRow(key.remoteJid, mask)
  if (!row) return undefined
  const { remoteJid, fromMe, id, participant } = key
  const isGroup = String(remoteJid).endsWith('@g.us')
  if (isGroup && !fromMe && !isKnownId(participant, mask)) return undefined
  const words = waWords(message.message)
  if (!words) return undefined
  return present({
    key: present({
      remoteJid,
      fromMe: Boolean(fromMe),
      id,
      participant: typeof participant === 'string' ? participant : undefined,
    }),
    messageTimestamp: message.messageTimestamp,
    message: { conversation: chatWords(row, words) },
    ...onTable(message, ['pushName'], mask),
  })
}

/** Undefined for what is more than words, or may be seen only once. */
function waWords(message: unknown): string | undefined {
  if (!isRecord(message)) return undefined
  const { ephemeralMessage, conversation, extendedTextMessage } = message
  if (isRecord(ephemeralMessage)) return waWords(ephemeralMessage.message)
  if (message.viewOnceMessage || message.viewOnceMessageV2) return undefined
  if (Object.keys(message).some((kind) => MEDIA.test(kind) && message[kind])) return undefined
  if (typeof conversation === 'string' && conversation) return conversation
  const { text } = Object(extendedTextMessage)
  return typeof text === 'string' ? text : undefined
}

export function waChat(chat: Record<string, unknown>, mask: Mask): object | undefined {
  if (!chatRow(chat.id, mask)) return undefined
  const { id, conversationTimestamp, unreadCount, archived } = chat
  const numbers = Object.entries({ conversationTimestamp, unreadCount, archived })
  return {
    id,
    ...Object.fromEntries(numbers.filter(([, value]) => value != null && !Array.isArray(value))),
    ...onTable(chat, ['name'], mask),
  }
}

export function waContact(contact: Record<string, unknown>, mask: Mask): object | undefined {
  if (!chatRow(contact.id, mask)) return undefined
  return { id: contact.id, ...onTable(contact, ['name', 'notify', 'verifiedName'], mask) }
}

/** The signed-in user, when they are on the table. */
export function userFor(
  user: { id: string; name?: string } | undefined,
  mask: Mask,
): { id: string; name?: string } | undefined {
  if (!user || !isKnownId(user.id, mask)) return undefined
  return present({ id: user.id, name: mask.has(user.name) ? user.name : undefined })
}

/** An id is "<user>:<device>@<server>", with or without the device. */
function userPart(id: string): string {
  return id.split(/[@:]/, 1)[0] ?? ''
}

function isKnownId(id: unknown, mask: Mask): boolean {
  return typeof id === 'string' && (mask.has(id) || mask.has(userPart(id)))
}

function chatRow(id: unknown, mask: Mask): MaskRow | undefined {
  return typeof id === 'string' ? (mask.chat(id) ?? mask.chat(userPart(id))) : undefined
}

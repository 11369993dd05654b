import { blocked, messageOf, TessaryError } from '#packages/contracts'
import type { Reader, ReaderItem } from '#packages/engine'
import type { ReadersNeed, WhatsappLink, WhatsappMessage } from '../types.ts'

const WEB_APP = 'https://web.whatsapp.com/'

/** Hands over what the linked device has kept of WhatsApp’s messages. */
export function whatsappReader({ via, whatsapp }: Pick<ReadersNeed, 'via' | 'whatsapp'>): Reader {
  function refuseUnlinked(then: string) {
    if (via('whatsapp') === 'session') return
    throw blocked('WhatsApp isn’t connected.', `Connect WhatsApp, then ${then}.`)
  }

  return {
    async items(since) {
      refuseUnlinked('ask again')
      return whatsapp.recent(since).map((message) => itemOf(message, whatsapp))
    },

    async send({ thread, text }) {
      refuseUnlinked('send again')
      try {
        await whatsapp.send(thread, text)
      } catch (error) {
        throw new TessaryError('WhatsApp isn’t linked right now.', {
          fix: 'Open WhatsApp on your phone so it comes online, then send again.',
          detail: messageOf(error),
          status: 403,
        })
      }
    },
  }
}

function itemOf(message: WhatsappMessage, { nameOf, phoneOf }: WhatsappLink): ReaderItem {
  const { id, chat, text, at, mine, group } = message
  const phone = mine ? undefined : (message.phone ?? phoneOf(message.from))
  const name = mine ? 'You' : (message.name ?? phone ?? 'Someone')
  const number = group ? undefined : phoneOf(chat)
  return {
    id,
    thread: chat,
    from: { name, ...(phone ? { handle: phone } : {}) },
    text,
    at,
    link: number ? `https://wa.me/${number.slice(1)}` : WEB_APP,
    kind: 'message',
    place: nameOf(chat) ?? (group ? 'a group' : name),
    ...(mine ? { mine } : {}),
  }
}

import type { Named } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { makeId } from '#packages/store'
import { storage } from '../../storage/index.ts'
import type { ChatEntries, ChatRecord, Chats, ChatViews, KnownDevices } from '../types.ts'
import { sentFiles } from '../view/attached.ts'
import { folded, titleOf } from '../words/titles.ts'
import { chatThing } from './chat-thing.ts'
import { devicesOf, plainDevice, whereOf } from './devices.ts'
import { keptExchanges } from './kept-exchanges.ts'
import { canMove } from './states.ts'
import { chatSummaries } from './summaries.ts'

/**
 * The chats of one engine. Every change of a chat’s row goes through here and is told as a chat
 * event; its state changes by `move` alone. `views` makes what opens a chat, which reads them.
 */
export function chats(
  e: Engine,
  record: ChatEntries,
  views: (chats: Omit<Chats, keyof ChatViews>) => ChatViews,
): Chats {
  const { data } = e.store.open(storage)
  const { chat_chats: table, chat_sent: sent, chat_waits: waits } = data
  const { exchanges, of: exchangeRuns } = keptExchanges(data.chat_exchanges)
  const now = () => e.store.now()
  const devices = devicesOf(e)
  const get = (chat: string) => table.get(chat) ?? undefined
  const changed = (chat: string) =>
    e.events.emit({ kind: 'app', app: 'chat', what: 'chat', id: chat })

  function write(row: ChatRecord) {
    table.put(row)
    changed(row.id)
    return row
  }

  function update(chat: string, patch: Partial<ChatRecord>) {
    const row = get(chat)
    return row && write({ ...row, ...patch, id: row.id, state: row.state })
  }

  /** At once when the devices are known, else when they have been read. */
  function whenKnown(work: (known: KnownDevices) => void) {
    const known = devices.now()
    if (known) return work(known)
    devices
      .load()
      .then(work)
      .catch((error) => e.log('chat: a device couldn’t be noted', String(error)))
  }

  const own: Omit<Chats, keyof ChatViews> = {
    table,
    exchanges,
    sent,
    waits,
    drafts: new Map(),
    devices,
    sentFiles: sentFiles(),
    changed,
    ...chatSummaries(e, table, exchanges),
    get,
    update,
    exchangeRuns,

    spacesOf: (chat) =>
      e.spaces.unlocked(chat).map(({ space, name }): Named => ({ id: space, name })),

    ranHere(exchange) {
      whenKnown(({ here }) => {
        const row = exchanges.get(exchange)
        if (here && row && !row.ran) exchanges.put({ ...row, ran: plainDevice(here) })
      })
    },

    create(text, { title, model = '', effort, refs = [], web } = {}) {
      const words = folded(title ?? text)
      const at = now()
      const row: ChatRecord = {
        id: makeId('c'),
        ...titled(words),
        at,
        started: at,
        model,
        ...(effort ? { effort } : {}),
        state: 'working',
        apps: [],
        ...(refs.length > 0 ? { refs } : {}),
        ...(web ? { web: { id: web.id, name: web.name } } : {}),
      }
      table.put(row)
      whenKnown((known) => {
        const { device } = whereOf(known).pick
        if (device && !get(row.id)?.device) update(row.id, { device: plainDevice(device) })
      })
      e.things.add(chatThing(row))
      changed(row.id)
      return get(row.id) ?? row
    },

    move(chat, state, at) {
      const row = get(chat)
      if (!row || row.state === state) return row
      if (!canMove(row.state, state)) {
        e.log(`chat: ${chat} stays ${row.state}: no move to ${state}`)
        return row
      }
      return write({ ...row, state, ...(at === undefined ? {} : { at }) })
    },

    rename(chat, words, by = 'person') {
      const whole = folded(words)
      if (!whole) return get(chat)
      const row = update(chat, { full: undefined, ...titled(whole), named: by })
      if (row) e.things.add(chatThing(row))
      return row
    },

    touch(chat, apps = []) {
      const row = get(chat)
      return row && update(chat, { at: now(), apps: [...new Set([...row.apps, ...apps])] })
    },

    async remove(chat) {
      own.drafts.delete(chat)
      table.batch(() => {
        table.del(chat)
        record.clearChat(chat)
        for (const held of [exchanges, waits, sent]) {
          held.run('delete from @t where chat = ?', chat)
        }
      })
      await e.things.remove(chatThing({ id: chat, title: '' }).id)
    },
  }

  void devices.load()
  return Object.assign(own, views(own))
}

/** The title, with the whole words beside it when it is a cut of them. */
function titled(words: string): Pick<ChatRecord, 'title' | 'full'> {
  const title = titleOf(words)
  return words && title !== words ? { title, full: words } : { title }
}

import type { WhatsappMessage, WhatsappOptions } from '../types.ts'
import type { PrivateFolder } from './private-folder.ts'

const KEEP = 500
const WRITE_AFTER_MS = 1_000

/** What comes later than this after it was sent is the phone’s history, not a message on its way. */
const LATE_MS = 30 * 24 * 60 * 60_000

const MESSAGES = 'recent.json'
const CHATS = 'chats.json'

/**
 * The newest messages and the names of their chats. The phone tells a name once, at the pairing, so
 * it is kept too. Both files are written whole, together, at most once a second.
 */
export function keptMessages(folder: PrivateFolder, after: WhatsappOptions['after']) {
  let kept: { messages: WhatsappMessage[]; names: Map<string, string> } | undefined
  let cancelWrite: (() => void) | undefined

  function all() {
    kept ??= {
      messages: readOr<WhatsappMessage[]>(MESSAGES, []),
      names: new Map(Object.entries(readOr<Record<string, string>>(CHATS, {}))),
    }
    return kept
  }

  function readOr<Value extends object>(name: string, fallback: Value): Value {
    try {
      const value = JSON.parse(String(folder.read(name)))
      return Array.isArray(value) === Array.isArray(fallback) && value ? value : fallback
    } catch {
      return fallback
    }
  }

  function writeSoon() {
    cancelWrite ??= after(WRITE_AFTER_MS, 'services: keeping WhatsApp’s messages', write)
  }

  function write() {
    cancelWrite?.()
    cancelWrite = undefined
    const { messages, names } = all()
    try {
      folder.write(MESSAGES, JSON.stringify(messages))
      folder.write(CHATS, JSON.stringify(Object.fromEntries(names)))
    } catch {
      // The Inbox has most of them by now; the next message writes them again.
    }
  }

  return {
    add(found: WhatsappMessage[]) {
      const { messages } = all()
      const ids = new Set(messages.map(({ id }) => id))
      const fresh = found.filter(({ id }) => !ids.has(id) && ids.add(id))
      if (!fresh.length) return
      messages.push(...fresh)
      messages.sort((a, b) => a.at - b.at)
      messages.splice(0, messages.length - KEEP)
      writeSoon()
    },
    name(chat: string, name: string) {
      const { names } = all()
      if (names.get(chat) === name) return
      names.set(chat, name)
      writeSoon()
    },
    nameOf: (chat: string) => all().names.get(chat),
    /** Those that were sent or came after `since`, the oldest first. */
    since: (since: number) =>
      all().messages.filter(
        ({ at, came = at }) => at > since || (came > since && came - at < LATE_MS),
      ),
    /** Writes what still waits. */
    flush() {
      if (cancelWrite) write()
    },
    forget() {
      cancelWrite?.()
      cancelWrite = undefined
      kept = undefined
    },
  }
}

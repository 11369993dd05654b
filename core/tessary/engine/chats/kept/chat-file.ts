import { isRecord } from '#packages/contracts'
import { type JsonFile, jsonFile } from '#packages/store'
import { log } from '../../device/told.ts'
import { perState } from '../../per-state.ts'
import type { ChatFile, KeptMessage } from '../../types/chats.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { ChatChange } from './change-chat.ts'
import { inOrder } from './in-order.ts'

/*
 * A chat’s file holds its newest messages and what was deleted. Older messages lie in pages beside
 * it, so that a new one writes little however long the chat has become.
 */

/** The folder of the chats’ files. */
export const CHATS = 'chats'

/** The messages of one page; the newest that aren’t on any are up to twice as many. */
const PAGE = 1_000

/** Stands for the chat’s own file among its pages. */
const OWN = 0

const pages = perState(() => new Map<string, ReturnType<typeof pagesOf>>())

/** Undefined when there is none, or a damaged one; throws when it can’t be read now. */
export function readChat(n: FeatureState, chat: string): ChatFile | undefined {
  const { fileOf, pageOf, damaged, numbers } = pagesFor(n, chat)
  const read = (page: number) => {
    const file = fileOf(page).read()
    if (!file) damaged.add(page)
    return file
  }
  const own = read(OWN)
  const older = numbers().flatMap((page) => {
    const { msgs = [] } = read(page) ?? {}
    for (const { rec } of msgs) pageOf.set(rec.id, page)
    return msgs
  })
  if (older.length === 0) return own ?? undefined

  // What a stop left in both belongs to its page, and what was deleted goes with the next write.
  const deletedIds = new Set(own?.gone)
  const newest = own?.msgs.filter(({ rec }) => !pageOf.has(rec.id)) ?? []
  const olderMessages = older.filter(({ rec }) => !deletedIds.has(rec.id))
  return { ...own, msgs: inOrder([...olderMessages, ...newest]) }
}

/** Notes what the next write has to hold. */
export function noteChange(n: FeatureState, chat: string, { add, change, gone }: ChatChange) {
  const { pageOf, changed } = pagesFor(n, chat)
  if (add || gone !== undefined) changed.add(OWN)
  const ids = [...(add ?? []), ...(change ?? [])].map(({ rec }) => rec.id)
  for (const id of gone === undefined ? ids : [...ids, gone]) changed.add(pageOf.get(id) ?? OWN)
}

/** Whether some of its messages couldn’t be read, and nothing was written in their place yet. */
export function isChatDamaged(n: FeatureState, chat: string): boolean {
  return pagesFor(n, chat).damaged.size > 0
}

/** The next write copies aside what is damaged. */
export function noteDamaged(n: FeatureState, chat: string) {
  const { damaged, changed } = pagesFor(n, chat)
  for (const page of damaged) changed.add(page)
}

/** Writes all that was noted; throws when it can’t. */
export function writeChat(n: FeatureState, chat: string, file: ChatFile) {
  const { fileOf, pageOf, changed, damaged, numbers } = pagesFor(n, chat)
  const byPage = Map.groupBy(file.msgs, ({ rec }) => pageOf.get(rec.id) ?? OWN)
  for (const page of changed) {
    const msgs = byPage.get(page) ?? []
    fileOf(page).write(page === OWN ? { ...file, msgs } : { msgs })
    changed.delete(page)
    damaged.delete(page)
  }

  const newest = byPage.get(OWN) ?? []
  try {
    for (let at = 0; newest.length - at > 2 * PAGE; at += PAGE) {
      const older = newest.slice(at, at + PAGE)
      const page = Math.max(OWN, ...numbers()) + 1
      fileOf(page).write({ msgs: older })
      for (const { rec } of older) pageOf.set(rec.id, page)
    }
  } catch (error) {
    // All is written; the next write tries it again.
    log(n, 'older messages couldn’t be put on a page', error)
  }
}

export function removeChatFile(n: FeatureState, chat: string) {
  n.h.files.own().remove(chatFileKey(chat))
  n.h.files.own().remove(folderOf(chat))
  pages(n).delete(chat)
}

function pagesFor(n: FeatureState, chat: string) {
  const chatPages = pages(n).get(chat) ?? pagesOf(n, chat)
  pages(n).set(chat, chatPages)
  return chatPages
}

function pagesOf(n: FeatureState, chat: string) {
  const files = new Map<number, JsonFile<ChatFile>>()
  return {
    /** By message. Those that aren’t in it are in the chat’s own file. */
    pageOf: new Map<string, number>(),
    changed: new Set<number>(),
    /** Those that gave nothing when they were read, until they are written. */
    damaged: new Set<number>(),
    /** Of all the app’s files only these aren’t held as they were read: chats are, by themselves. */
    fileOf(page: number) {
      const key = page === OWN ? chatFileKey(chat) : `${folderOf(chat)}/${page}.json`
      const file = files.get(page) ?? jsonFile(n.h.files.own(), key, chatIn)
      files.set(page, file)
      return file
    },
    /** The pages there are, the oldest first. */
    numbers: () =>
      n.h.files
        .own()
        .list(folderOf(chat))
        .flatMap(({ name }) => (/^\d+\.json$/.test(name) ? Number.parseInt(name, 10) : []))
        .sort((a, b) => a - b),
  }
}

function chatFileKey(chat: string): string {
  return `${CHATS}/${chat}.json`
}

function folderOf(chat: string): string {
  return `${CHATS}/${chat}.older`
}

function chatIn(json: unknown): ChatFile | undefined {
  if (!isRecord(json) || !Array.isArray(json.msgs)) return undefined
  const msgs = json.msgs.flatMap((entry) => keptEntry(entry, 0) ?? [])
  const gone = Array.isArray(json.gone) ? json.gone.filter((id) => typeof id === 'string') : []
  return gone.length > 0 ? { msgs, gone } : { msgs }
}

/**
 * An entry of a chat as it was written somewhere, or undefined for what is none: one must not cost
 * the others. `got` is for one that doesn’t say when it came.
 */
export function keptEntry(entry: unknown, got: number): KeptMessage | undefined {
  if (!isRecord(entry) || !isRecord(entry.rec)) return undefined
  const { rec, to, owed } = entry
  const isMessage =
    ['id', 'from', 'device', 'to', 'words'].every((name) => typeof rec[name] === 'string') &&
    Number.isFinite(rec.at)
  if (!isMessage || (to !== undefined && !isRecord(to))) return undefined
  if (owed !== undefined && !Array.isArray(owed)) return undefined
  const message = entry as object as KeptMessage
  return Number.isFinite(message.got) ? message : { ...message, got }
}

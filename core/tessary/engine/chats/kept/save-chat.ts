import { background } from '../../background.ts'
import { log } from '../../device/told.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { type ChatChange, changedChat } from './change-chat.ts'
import { noteChange, writeChat } from './chat-file.ts'
import { keptChat } from './kept-chats.ts'

/*
 * What the person writes is written at once; what comes from others gathers for up to a second, and
 * they are told that it reached this computer only once it is written.
 */

const SAVE_MS = 1_000

/** After a write that failed, as on a full disk. */
const AGAIN_MS = 30_000

const unsaved = perState(() => ({
  /** By chat: what waits for its next write. */
  chats: new Map<string, (() => void)[]>(),
  stop: undefined as (() => void) | undefined,
  /** How long the present wait is. */
  waitMs: 0,
}))

/** Throws, and changes nothing, when the chat can’t be written. */
export function saveChatNow(n: FeatureState, chat: string, change: ChatChange) {
  const { after, held } = changedChat(n, chat, change)
  noteChange(n, chat, change)
  writeChat(n, chat, after)
  held()
  goOnSaved(n, chat)
}

export function saveChatSoon(n: FeatureState, chat: string, change: ChatChange) {
  changedChat(n, chat, change, { inPlace: true }).held()
  noteChange(n, chat, change)
  const { chats } = unsaved(n)
  if (!chats.has(chat)) chats.set(chat, [])
  saveIn(n, SAVE_MS)
}

/** Whether the chat’s file holds all that is kept of it now. */
export function isSaved(n: FeatureState, chat: string): boolean {
  return !unsaved(n).chats.has(chat)
}

/** Does something once the chat’s file holds all that is kept of it now. */
export function onceSaved(n: FeatureState, chat: string, then: () => void) {
  const waiting = unsaved(n).chats.get(chat)
  if (waiting) waiting.push(then)
  else then()
}

/** Writes what gathered; for the stop, too. */
export function saveChats(n: FeatureState) {
  const { chats, stop } = unsaved(n)
  stop?.()
  unsaved(n).stop = undefined
  for (const chat of [...chats.keys()]) {
    try {
      writeChat(n, chat, keptChat(n, chat))
    } catch (error) {
      log(n, 'a chat couldn’t be written', error)
      saveIn(n, AGAIN_MS)
      continue
    }
    goOnSaved(n, chat)
  }
}

/** The chat’s file is gone, and nobody hears any more of what it was to hold. */
export function dropUnsaved(n: FeatureState, chat: string) {
  unsaved(n).chats.delete(chat)
}

function goOnSaved(n: FeatureState, chat: string) {
  const { chats } = unsaved(n)
  const waiting = chats.get(chat) ?? []
  chats.delete(chat)
  for (const work of waiting) void background(n, 'going on with a chat that is written', work)
}

/** One chat that can’t be written must not hold up the others. */
function saveIn(n: FeatureState, ms: number) {
  const state = unsaved(n)
  if (state.stop && state.waitMs <= ms) return
  state.stop?.()
  state.waitMs = ms
  state.stop = n.e.after(ms, 'tessary: saving chats', () => {
    state.stop = undefined
    saveChats(n)
  })
}

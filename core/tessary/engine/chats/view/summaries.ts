import { isGroupId } from '#packages/contracts'
import { isReaction } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf } from '../../device/records.ts'
import { groupsOf } from '../../groups/records.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { writtenAt } from '../kept/in-order.ts'
import { chatKeys, messagesOf, revisionOf } from '../kept/kept-chats.ts'
import { isOwnFriend } from './chat-view.ts'

export interface ChatSummary {
  chat: string
  unread: number
  /** When its newest message was written. */
  last: number | null
}

/** Kept until a chat changes: the window asks for all of them at each change of one. */
const summaries = perState(
  () => new Map<string, { revision: number; summary: Omit<ChatSummary, 'chat'> }>(),
)

/** The chats that the window lists, the newest first; one’s own always. */
export function chatSummaries(n: FeatureState): ChatSummary[] {
  const keys = chatKeys(n)
  const groups = new Set(groupsOf(n).map(({ id }) => id))
  const others = keys.filter((chat) =>
    isGroupId(chat) ? groups.has(chat) : chat !== 'self' && isOwnFriend(n, chat),
  )
  return ['self', ...others]
    .map((chat) => ({ chat, ...(keys.includes(chat) ? summaryOf(n, chat) : EMPTY) }))
    .sort((a, b) => (b.last ?? 0) - (a.last ?? 0))
}

const EMPTY = { unread: 0, last: null }

function summaryOf(n: FeatureState, chat: string): Omit<ChatSummary, 'chat'> {
  const revision = revisionOf(n, chat)
  const before = summaries(n).get(chat)
  if (before?.revision === revision) return before.summary
  const ownId = deviceOf(n)?.id
  let unread = 0
  let last: number | null = null
  for (const message of messagesOf(n, chat)) {
    const { rec, read } = message
    if (isReaction(rec)) continue
    if (read === undefined && rec.device !== ownId) unread++
    last = Math.max(last ?? 0, writtenAt(message))
  }
  const summary = { unread, last }
  summaries(n).set(chat, { revision, summary })
  return summary
}

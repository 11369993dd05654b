import { isGroupId, missing, present } from '#packages/contracts'
import {
  isChatKey,
  isReaction,
  type MessageRecord,
  reactionsOf,
} from '#packages/contracts/tessary-crypto.ts'
import { deviceOf, personOf } from '../../device/records.ts'
import { heldFriend } from '../../friends/records.ts'
import { heldGroup } from '../../groups/records.ts'
import { stateOf } from '../../groups/state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { messagesOf } from '../kept/kept-chats.ts'
import { noChat } from '../writing/says.ts'
import { messageViews } from './message-view.ts'

/** A part of a chat: so many of its last messages, and all from a certain one on. */
export interface ChatPart {
  last?: number
  from?: string
}

/** A chat as the window shows it, whole or in part; `earlier` counts what stands before the part. */
export function chatView(n: FeatureState, chat: string, { last, from }: ChatPart = {}) {
  if (!isChatKey(chat)) throw noChat()
  const group = isGroupId(chat) ? readableGroup(n, chat) : undefined
  if (!group && chat !== 'self' && !isOwnFriend(n, chat)) {
    throw missing('That person isn’t in your tessary.')
  }

  const messages = messagesOf(n, chat)
  const records: MessageRecord[] = messages.map(({ rec }) => rec)
  const reactions = reactionsOf(records, personOf(n)?.handle ?? '')
  const viewOf = messageViews(n, { chat, group, reactions })
  const lines = messages.filter(({ rec }) => !isReaction(rec))
  const ownId = deviceOf(n)?.id
  const unread = lines.filter(({ rec, read }) => read === undefined && rec.device !== ownId)
  const place = lines.findIndex(({ rec }) => rec.id === from)
  const start = last ? Math.max(0, Math.min(lines.length - last, place >>> 0)) : 0
  const msgs = lines.slice(start).map(viewOf)
  return present({ chat, msgs, unread: unread.length, earlier: start || undefined })
}

/** Also one that the person left: its chat stays readable. */
function readableGroup(n: FeatureState, id: string): GroupFile {
  const group = heldGroup(n, id)
  const state = group && stateOf(n, group)
  if (!group || state === 'invited' || state === 'joining') {
    throw missing('There is no such group.')
  }
  return group
}

/** Somebody held on a group’s word alone has no chat with this person. */
export function isOwnFriend(n: FeatureState, handle: string): boolean {
  const friend = heldFriend(n, handle)
  return friend !== undefined && friend.vouched === undefined
}

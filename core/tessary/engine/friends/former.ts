import { messagesOf } from '../chats/kept/kept-chats.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Friend } from '../types/friends.ts'
import { heldFriend } from './records.ts'

type Who = Pick<Friend, 'handle' | 'root'>

/**
 * Whether a friend had that handle with other keys, and the chat with them is still here: it would
 * go on as if it were with the same person. Only the person themself lets it go, with that friend.
 */
export function isOfFormer(n: FeatureState, { handle, root }: Who): boolean {
  const friend = heldFriend(n, handle)
  if (!friend || friend.vouched !== undefined || friend.root === root) return false
  return messagesOf(n, handle).length > 0
}

/** Before the root of whom the ask is about. */
const NEWCOMER = 'tessary.newcomer.'

/** Tells the person, once, why somebody who accepted their invite isn’t a friend yet. */
export function tellOfNewcomer({ e }: FeatureState, { handle, root }: Who) {
  const newcomer = {
    id: `${NEWCOMER}${root}`,
    app: 'tessary',
    title: `Another @${handle} accepted your invite`,
    sub: `They aren’t the @${handle} whom you know: their keys are others. They come in once you remove that one, and your chat with them.`,
    face: { name: handle, handle },
    answers: [{ value: 'ok', label: 'OK', kind: 'quiet' as const }],
  }
  e.asks.add(newcomer, { keepAnswer: true })
}

/** That one came in; without a root, nobody can any more. */
export function closeNewcomers({ e }: FeatureState, root = '') {
  for (const { id } of e.asks.waiting()) {
    if (id.startsWith(`${NEWCOMER}${root}`)) e.asks.answer(id, 'ok')
  }
}

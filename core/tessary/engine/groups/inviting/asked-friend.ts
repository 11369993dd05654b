import { badInput } from '#packages/contracts'
import { pinnedOf } from '../../friends/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'

/** Only the person’s own friends can be asked in. */
export function friendToAsk(n: FeatureState, handle: string): Friend {
  const friend = pinnedOf(n).find((pinned) => pinned.handle === handle)
  if (!friend) throw badInput(`@${handle} isn’t a friend of yours: a group asks in friends.`)
  return friend
}

/** The handles that a request names, each once. */
export function handlesIn(value: unknown): string[] {
  const handles = Array.isArray(value) ? value.filter((handle) => typeof handle === 'string') : []
  return [...new Set(handles)]
}

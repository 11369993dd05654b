import { missing } from '#packages/contracts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Invite } from '../../types/friends.ts'
import { invitesOf } from './records.ts'

/**
 * The invites that nobody was given yet, by id. They are in no file: whoever only looked at one
 * leaves none behind.
 */
export const pendingOf = perState(() => new Map<string, Invite>())

/** An open invite, given or not; refused when there is none. */
export function openInvite(n: FeatureState, id: string): Invite {
  const invite = pendingOf(n).get(id) ?? invitesOf(n).find((given) => given.id === id)
  if (invite?.state === 'open') return invite
  throw missing('That invite isn’t open any more.', 'Make a new one.')
}

import { isRecord } from '#packages/contracts'
import { ownFile } from '../own-file.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Friend, GoneFriend } from '../types/friends.ts'

/** The friends that the person took out, so that their other computers do the same. */
export function goneOf(n: FeatureState): readonly GoneFriend[] {
  return goneFile(n).read() ?? []
}

export function setGone(n: FeatureState, gone: GoneFriend) {
  const others = goneOf(n).filter(({ handle }) => handle !== gone.handle)
  goneFile(n).write([...others, gone])
}

/** When this friendship began: another time for each that follows an ended one. */
export function beganAt({ since, renewed = since }: Friend): number {
  return renewed
}

/** Whether that removal was of this very friendship, and not of one before it. */
export function isGoneBy({ handle, root, at, of = at }: GoneFriend, friend: Friend): boolean {
  if (friend.handle !== handle || friend.root !== root) return false
  // Two computers that took one acceptance differ by moments in `since`, so that alone tells little.
  return friend.since <= at && (friend.renewed ?? 0) <= of
}

/** A friend who was removed, for as long as the chat with them is still to be read. */
export function asRemoved({ out: _, into: __, ...friend }: Friend): Friend {
  return { ...friend, state: 'ended', ended: 'removed' }
}

/** They are a friend again. Whoever else had that handle before them stays gone. */
export function notGone(n: FeatureState, { handle, root }: Pick<GoneFriend, 'handle' | 'root'>) {
  const gone = goneOf(n)
  const others = gone.filter((entry) => entry.handle !== handle || entry.root !== root)
  if (others.length < gone.length) goneFile(n).write(others)
}

function goneFile(n: FeatureState) {
  return ownFile<readonly GoneFriend[]>(n, 'gone.json', (json) =>
    Array.isArray(json) ? json.filter(isGoneRecord) : undefined,
  )
}

function isGoneRecord(value: unknown): value is GoneFriend {
  if (!isRecord(value)) return false
  return ['handle', 'root'].every((key) => typeof value[key] === 'string') && isTime(value.at)
}

function isTime(value: unknown): value is number {
  return Number.isFinite(value)
}

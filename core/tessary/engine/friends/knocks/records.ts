import { isHandle, isRecord, missing } from '#packages/contracts'
import { shapeOf } from '#packages/contracts/tessary-crypto.ts'
import { ownFile } from '../../own-file.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Knock } from '../../types/friends.ts'

/** At most one knock a handle and direction. */
export function knocksOf(n: FeatureState): readonly Knock[] {
  return knocksFile(n).read() ?? []
}

export function writeKnocks(n: FeatureState, knocks: readonly Knock[]) {
  knocksFile(n).write(knocks)
}

/**
 * Keeps a knock in the place of that handle’s earlier one. Whoever had the handle with other keys is
 * gone: a press is for a handle, and must not count for somebody else’s keys than were compared.
 */
export function putKnock(n: FeatureState, knock: Knock) {
  const { handle, dir, root } = knock
  const others = knocksOf(n).filter(
    (other) => other.handle !== handle || (other.dir !== dir && other.root === root),
  )
  writeKnocks(n, withoutOldest([knock, ...others]))
}

/** Anybody knocks: beyond so many the oldest goes to which the person said nothing. */
const MOST_IN = 100

function withoutOldest(knocks: readonly Knock[]): readonly Knock[] {
  const isUntouched = ({ dir, compare }: Knock) => dir === 'in' && !compare?.mine
  if (knocks.filter(({ dir }) => dir === 'in').length <= MOST_IN) return knocks
  const oldest = knocks.findLastIndex(isUntouched)
  return knocks.filter((_, place) => place !== oldest)
}

/** They are friends: there is nothing to knock for, on either side. */
export function dropKnocks(n: FeatureState, handle: string) {
  const knocks = knocksOf(n)
  const others = knocks.filter((knock) => knock.handle !== handle)
  if (others.length < knocks.length) writeKnocks(n, others)
}

/** The knock between this person and somebody; refused when there is none. */
export function knockOf(n: FeatureState, handle: string): Knock {
  const knocks = knocksOf(n).filter((knock) => knock.handle === handle)
  const [knock] = knocks.toSorted((a, b) => Number(a.gone === true) - Number(b.gone === true))
  if (!knock) throw missing(`There is no knock between you and @${handle} any more.`)
  return knock
}

/**
 * Changes what is known of somebody who knocked or was knocked on. Two who knocked on each other
 * have a knock either way, and compare their keys once.
 */
export function changeKnocks(n: FeatureState, { handle, root }: Knock, changes: Partial<Knock>) {
  const knocks = knocksOf(n).map((knock) =>
    knock.handle === handle && knock.root === root ? { ...knock, ...changes } : knock,
  )
  writeKnocks(n, knocks)
}

function knocksFile(n: FeatureState) {
  return ownFile<readonly Knock[]>(n, 'knocks.json', (json) =>
    Array.isArray(json) ? json.filter(isKnock) : undefined,
  )
}

function isKnock(value: unknown): value is Knock {
  if (!isRecord(value)) return false
  const { handle, dir, root, head, line } = value
  return (
    isHandle(handle) &&
    (dir === 'in' || dir === 'out') &&
    typeof root === 'string' &&
    typeof line === 'string' &&
    shapeOf(head).ok
  )
}

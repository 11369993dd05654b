import { isRecord } from '#packages/contracts'
import { ownFile, removeFile } from '../../own-file.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Opening } from '../../types/friends.ts'

const FILE = 'openings.json'

/** The invites that this person opened and hasn’t answered. They outlast a restart, as asks do. */
export function openingsOf(n: FeatureState): readonly Opening[] {
  return openingsFile(n).read() ?? []
}

export function setOpenings(n: FeatureState, openings: readonly Opening[]) {
  if (openings.length > 0) openingsFile(n).write(openings)
  else removeFile(n, FILE)
}

/** The handle is forgotten: nobody has to answer what was opened by it. */
export function forgetOpenings(n: FeatureState) {
  const openings = openingsOf(n)
  setOpenings(n, [])
  for (const { ask } of openings) {
    if (n.e.asks.get(ask)?.state === 'waiting') n.e.asks.answer(ask, 'later')
  }
}

function openingsFile(n: FeatureState) {
  return ownFile<readonly Opening[]>(n, FILE, (json) =>
    Array.isArray(json) ? json.filter(isOpening) : undefined,
  )
}

function isOpening(value: unknown): value is Opening {
  if (!isRecord(value) || !isRecord(value.head)) return false
  return ['ask', 'handle', 'secret', 'root'].every((key) => typeof value[key] === 'string')
}

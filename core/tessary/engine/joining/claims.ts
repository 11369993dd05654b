import { ownFile, removeFile } from '../own-file.ts'
import type { FeatureState } from '../types/feature-state.ts'

/*
 * The handles that this home asked for. The relay may have given one in an answer that never came
 * here, and then has this device on a list that nobody here knows of.
 */

const FILE = 'claims.json'

/** The latest one last. */
export function claimsOf(n: FeatureState): readonly string[] {
  return claimsFile(n).read() ?? []
}

export function rememberClaim(n: FeatureState, handle: string) {
  claimsFile(n).write([...claimsOf(n).filter((other) => other !== handle), handle])
}

/** The home has its handle: what else it asked the relay for no longer matters. */
export function forgetClaims(n: FeatureState) {
  removeFile(n, FILE)
}

function claimsFile(n: FeatureState) {
  return ownFile<readonly string[]>(n, FILE, (json) =>
    Array.isArray(json) ? json.filter((handle) => typeof handle === 'string') : undefined,
  )
}

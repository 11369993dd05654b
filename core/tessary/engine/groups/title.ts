import type { GroupChange } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'

export interface TitleOptions {
  /** What this person is called in it. */
  you?: string
  /** The handles of friends who were asked in. */
  asked?: readonly string[]
}

/** A group’s name, or the first names of the people in it. */
export function groupTitle(
  _n: FeatureState,
  _head: GroupChange,
  _options: TitleOptions = {},
): string {
  throw new Error('not here yet')
}

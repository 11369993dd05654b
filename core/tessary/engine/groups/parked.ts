import type { FeatureState } from '../types/feature-state.ts'
import type { GroupFile, ParkedMessage } from '../types/groups.ts'

/**
 * Holds a message that names a newer change than the record has, and asks for what is missing. The
 * message comes to `messageIn` again once the record has caught up.
 */
export function park(_n: FeatureState, _group: GroupFile, _parked: ParkedMessage) {
  throw new Error('not here yet')
}

import { personOf } from '../../device/records.ts'
import { log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { serially } from '../queue.ts'
import { groupsIn } from '../state.ts'
import { type Press, sign } from './sign.ts'

/** The person changes a group. */
export async function pressGroup(n: FeatureState, id: string, press: Press) {
  await serially(n, () => sign(n, id, press))
}

/** Leaves all groups, before the person’s handle ends. */
export async function leaveAll(n: FeatureState) {
  if (!personOf(n)) return
  for (const { id } of groupsIn(n)) {
    try {
      await pressGroup(n, id, { kind: 'leave' })
    } catch (error) {
      log(n, 'a group’s leave couldn’t be signed: its members find the ending in your chain', error)
    }
  }
}

import { messageOf } from '#packages/contracts'
import { type GroupChange, nextChange } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf } from '../../device/records.ts'
import { log } from '../../device/told.ts'
import { howMany } from '../../how-many.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { headOfGroup, heldGroup } from '../records.ts'
import { keepRecord, settle } from './keep.ts'
import { type Press, sign } from './sign.ts'

/**
 * Keeps a record that somebody else’s copy brought on. `dropped` are the changes of the one held
 * here that it lost; those that this device signed are signed again, on top.
 */
export async function takeRecord(
  n: FeatureState,
  id: string,
  record: readonly GroupChange[],
  dropped: readonly GroupChange[],
) {
  const before = heldGroup(n, id)
  const after = await keepRecord(n, id, record)
  const lostChanges = howMany(dropped.length, 'change')
  const beaten = dropped.length > 0 ? ` (${lostChanges} at the same number lost to it)` : ''
  log(n, `a group’s record is at v${record.length}${beaten}`)
  settle(n, before, after)

  const ownId = deviceOf(n)?.id
  for (const change of dropped) if (change.by.device === ownId) await signAgain(n, id, change)
}

async function signAgain(n: FeatureState, id: string, change: GroupChange) {
  const group = heldGroup(n, id)
  const head = group && headOfGroup(group)
  if (!head) return
  const press = pressOf(change)
  const next = nextChange(head, { ...press, by: change.by, at: n.sw.wall() })
  if (!next.ok) {
    log(n, `a change of this Mac’s lost at the same number and no longer applies (${next.why})`)
    return
  }
  try {
    await sign(n, id, press)
    log(n, 'a change of this Mac’s that lost at the same number was signed again on top')
  } catch (error) {
    log(n, `a change couldn’t be signed again: ${messageOf(error) || 'unknown'}`)
  }
}

function pressOf({ kind, who, name, members }: GroupChange): Press {
  if (kind === 'rename') return { kind, name }
  return { kind, who, root: members.find(({ handle }) => handle === who)?.root }
}

import { TessaryError } from '#packages/contracts'
import { groupNameOf, memberOf } from '#packages/contracts/tessary-crypto.ts'
import { log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend, Invite } from '../../types/friends.ts'
import { sign } from '../changes/sign.ts'
import { serially } from '../queue.ts'
import { groupOf, headOfGroup, heldGroup } from '../records.ts'
import { stateOf } from '../state.ts'
import { beginGroup } from './begin-group.ts'

/**
 * Puts somebody who accepted an invite into its group, which is made first when there is none yet;
 * gives the group’s id. Accepting was their Join.
 */
export function intoGroup(
  n: FeatureState,
  wanted: NonNullable<Invite['group']>,
  { handle, root }: Friend,
): Promise<string> {
  return serially(n, async () => {
    const existing = wanted.id === undefined ? undefined : heldGroup(n, wanted.id)
    const id =
      existing?.id ??
      (await beginGroup(n, groupNameOf(wanted.name) ?? '', 'a group was made for an invite'))
    const group = groupOf(n, id)
    const head = headOfGroup(group)
    if (!head || stateOf(n, group) !== 'in') {
      throw new TessaryError('You aren’t in this group.', { status: 403 })
    }
    const member = memberOf(head, handle)
    if (member && member.root !== root) {
      // Who had the handle before has none any more.
      await sign(n, id, { kind: 'remove', who: handle })
    }
    if (member?.root !== root) {
      await sign(n, id, { kind: 'add', who: handle, root })
      log(n, 'someone who accepted an invite was added to its group')
    }
    return id
  })
}

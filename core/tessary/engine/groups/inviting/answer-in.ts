import { isAdmin, isFrozen, memberOf } from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../../device/records.ts'
import { changed, log } from '../../device/told.ts'
import { count, send } from '../../frames/send.ts'
import { pinnedOf } from '../../friends/records.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { sign } from '../changes/sign.ts'
import { headOfGroup, heldGroup, writeGroup } from '../records.ts'
import { stateOf } from '../state.ts'

/** What a friend who was asked in says; only their Join has them added. */
export async function answerIn(n: FeatureState, from: Sender, id: string, answer: unknown) {
  const friend =
    from.own || from.vouched ? undefined : pinnedOf(n).find(({ handle }) => handle === from.friend)
  const group = heldGroup(n, id)
  const head = group && headOfGroup(group)
  if (!friend || !head || stateOf(n, group) !== 'in') return count(n, 'group answer')

  const { handle, root } = friend
  if (answer === 'join' && memberOf(head, handle)?.root === root) {
    // They were off when they were added: else they would wait to be for ever.
    send(n, from.device, 'group', { group: id, changes: group.changes })
    return dropAsked(n, id, handle)
  }
  if (!group.asked?.some((asked) => asked.handle === handle)) return count(n, 'group answer')
  if (answer !== 'join') {
    dropAsked(n, id, handle)
    log(n, 'a friend said Not now to a group’s invite')
  } else if (
    !isAdmin(head, personOf(n)?.handle ?? '') ||
    isFrozen(head) ||
    memberOf(head, handle)
  ) {
    dropAsked(n, id, handle)
    count(n, 'group answer')
  } else {
    // They stay among the asked until it is signed, so that their next Join counts if it can’t be.
    await sign(n, id, { kind: 'add', who: handle, root })
    log(n, 'a friend joined a group: their add was signed here')
  }
}

function dropAsked(n: FeatureState, id: string, handle: string) {
  const group = heldGroup(n, id)
  if (!group?.asked) return
  const { asked, ...rest } = group
  const others = asked.filter((friend) => friend.handle !== handle)
  if (others.length === asked.length) return
  writeGroup(n, others.length > 0 ? { ...rest, asked: others } : rest)
  changed(n)
}

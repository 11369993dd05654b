import { bodyOf } from '#packages/engine'
import type { Area } from '../types/areas.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { GroupFile } from '../types/groups.ts'
import { presses, textIn } from '../view/press.ts'
import { leaveAll, pressGroup } from './changes/presses.ts'
import { groupFrame } from './group-frame.ts'
import { answerInvite, hookGroups } from './inviting/answer-invite.ts'
import { handlesIn } from './inviting/asked-friend.ts'
import { invite } from './inviting/invite.ts'
import { triesAreOver } from './inviting/pending.ts'
import { intoGroup } from './making/into-group.ts'
import { makeGroup } from './making/make-group.ts'
import { forgetLearnt } from './members/chains.ts'
import { clashOfDevice } from './members/clash.ts'
import { revouch } from './members/revouch.ts'
import { serially } from './queue.ts'
import { groupsOf, headOfGroup, removeGroups } from './records.ts'
import { groupsIn, stateOf } from './state.ts'
import { groupTitle } from './title.ts'
import { askInto, bringGroups, groupsHeard, groupsUp } from './upkeep.ts'
import { groupView } from './view/group-view.ts'
import { phoneGroups } from './view/phone-groups.ts'

/** The groups that the person is in, or was asked into. */
export const groups: Area = {
  answers: {
    groupFrame,
    groupsUp,
    groupsHeard,
    intoGroup,
    askInto,
    clashOfDevice,
    revouch,
    groupIn,
  },
  routes(door, n) {
    door.get('/tessary/groups', (c) => c.json(phoneGroups(n)))
    door.post('/tessary/groups', async (c) => {
      const id = await makeGroup(n, await bodyOf(c))
      return c.json({ ...n.on.view(), made: id })
    })
    const press = presses(door, n)
    press('/tessary/groups/:id/invite', (body, param) =>
      serially(n, () => invite(n, param('id'), handlesIn(body.handles))),
    )
    press('/tessary/groups/:id/join', (_, param) => answerInvite(n, param('id'), true))
    press('/tessary/groups/:id/not-now', (_, param) => answerInvite(n, param('id'), false))
    press('/tessary/groups/:id/members/:handle/remove', (_, param) =>
      pressGroup(n, param('id'), { kind: 'remove', who: param('handle') }),
    )
    press('/tessary/groups/:id/members/:handle/admin', (_, param) =>
      pressGroup(n, param('id'), { kind: 'admin', who: param('handle') }),
    )
    press('/tessary/groups/:id/leave', (_, param) => pressGroup(n, param('id'), { kind: 'leave' }))
    press('/tessary/groups/:id/rename', (body, param) =>
      pressGroup(n, param('id'), { kind: 'rename', name: textIn(body, 'name') }),
    )
  },
  start: hookGroups,
  needsLink: (n) => groupsOf(n).some((group) => hasOthers(n, group)),
  cameOn: bringGroups,
  partFrom: leaveAll,
  view: (n) => ({ groups: groupsOf(n).flatMap((group) => groupView(n, group) ?? []) }),
  forget: (n) => serially(n, () => forgetGroups(n)),
}

function groupIn(n: FeatureState, id: string) {
  const group = groupsIn(n).find((held) => held.id === id)
  const head = group && headOfGroup(group)
  return head && { head, title: groupTitle(n, head) }
}

/** Whether somebody is in it, comes into it, or waits for this person. */
function hasOthers(n: FeatureState, group: GroupFile): boolean {
  if (stateOf(n, group) !== 'in') return Boolean(group.invite ?? group.joining)
  return (headOfGroup(group)?.members.length ?? 0) > 1 || group.asked !== undefined
}

function forgetGroups(n: FeatureState) {
  const asks = groupsOf(n).flatMap(({ invite: waiting }) => waiting?.ask ?? [])
  removeGroups(n)
  forgetLearnt(n)
  triesAreOver(n)
  // Nobody would take their answers any more.
  for (const id of asks) if (n.e.asks.get(id)?.state === 'waiting') n.e.asks.answer(id, 'later')
}

import { messageOf } from '#packages/contracts'
import { memberOf } from '#packages/contracts/tessary-crypto.ts'
import { type Answered, friendAsk, isAnswerTo, noteAnswered } from '../../carrying/answered.ts'
import { personOf } from '../../device/records.ts'
import { changed, log } from '../../device/told.ts'
import { heldMember } from '../../groups/members/held-member.ts'
import { reconcile } from '../../link/reconcile.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { MemberAsk } from '../../types/friends.ts'
import { heldFriend } from '../records.ts'
import { oweMember, pinMember } from './pin-member.ts'
import { askedOf, waitingOn, writeAsked, writeWaiting } from './records.ts'
import { MEMBER_SAYS } from './says.ts'

/** Asks a member of a group to be friends, or takes their ask when they were first. */
export async function askMember(n: FeatureState, group: string, handle: string) {
  const me = personOf(n)?.handle
  const commonGroup = me && n.on.groupIn(group)
  if (!commonGroup) throw MEMBER_SAYS.noGroup()
  const root = handle === me ? undefined : memberOf(commonGroup.head, handle)?.root
  if (!root) throw MEMBER_SAYS.notMember(handle)
  const friend = heldFriend(n, handle)
  if (friend && friend.vouched === undefined && friend.state !== 'ended') {
    throw MEMBER_SAYS.yours(handle)
  }
  const member = heldMember(n, { handle, root })
  if (!member) throw MEMBER_SAYS.noKey(handle)

  const isTheirs = (ask: MemberAsk) => ask.handle === handle && ask.root === root
  const waiting = waitingOn(n).find(isTheirs)
  if (waiting) {
    // Whoever listens to the answer accepts it.
    if (n.e.asks.get(waiting.ask)?.state === 'waiting') n.e.asks.answer(waiting.ask, 'yes')
    else await acceptMember(n, waiting)
    return
  }
  if (askedOf(n).some(isTheirs)) return

  const others = askedOf(n).filter((ask) => ask.handle !== handle)
  writeAsked(n, [...others, { handle, root, group, at: n.sw.now() }])
  await oweMember(n, member, 'ask', group)
  log(n, 'a group’s member was asked to be friends')
  reconcile(n)
  changed(n)
}

/** Takes the person’s answers to members’ asks; gives what undoes it. */
export function hookMembers(n: FeatureState): () => void {
  return n.e.asks.onAnswer((ask) => {
    const waiting = waitingOn(n).find((entry) => entry.ask === ask.id)
    if (!waiting) return
    if (ask.answer?.value === 'yes') {
      acceptMember(n, waiting).catch((error: unknown) => {
        if (n.closed.aborted) return
        log(n, `a group member’s ask couldn’t be taken: ${messageOf(error) || 'unknown'}`)
      })
      return
    }
    dropMemberAsk(n, waiting)
    log(n, 'a group member’s ask was ignored: nothing goes back')
    noteAnswered(n, friendAsk(waiting), false)
  })
}

/** The person ignored a member’s ask on another computer of theirs. */
export function ignoredElsewhere(n: FeatureState, answer: Answered) {
  const waiting = waitingOn(n).find((ask) => friendAsk(ask) === answer.what)
  if (!waiting || answer.yes || !isAnswerTo(answer, waiting.at)) return
  dropMemberAsk(n, waiting)
  if (n.e.asks.get(waiting.ask)?.state === 'waiting') n.e.asks.answer(waiting.ask, 'later')
  changed(n)
}

async function acceptMember(n: FeatureState, ask: Required<MemberAsk>) {
  const { handle, root, group } = ask
  dropMemberAsk(n, ask)
  const friend = heldFriend(n, handle)
  const member = heldMember(n, { handle, root })
  const isFriend = friend?.root === root && friend.state !== 'ended' && !member
  if (!member && !isFriend) {
    log(n, 'a group member’s ask was accepted, but their key isn’t held here any more')
    return changed(n)
  }
  if (!member) {
    writeAsked(
      n,
      askedOf(n).filter((asked) => asked.handle !== handle),
    )
    return changed(n)
  }
  pinMember(n, member, 'a group’s member is a friend now: pinned as your own')
  await oweMember(n, member, 'yes', group)
}

function dropMemberAsk(n: FeatureState, { ask }: Required<MemberAsk>) {
  writeWaiting(
    n,
    waitingOn(n).filter((entry) => entry.ask !== ask),
  )
}

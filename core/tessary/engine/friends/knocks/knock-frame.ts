import { type Frame, knockLineOf, nameOf, present } from '#packages/contracts'
import { changed, log } from '../../device/told.ts'
import { count } from '../../frames/send.ts'
import { reconcile } from '../../link/reconcile.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { oweAnswer } from '../answers/owe.ts'
import { letGoEnds } from '../answers/records.ts'
import { fromStranger } from '../frames/from-stranger.ts'
import { alike } from '../opening/read-person.ts'
import { pinnedOf } from '../records.ts'
import { meAs } from '../root-for.ts'
import { profileOf } from './profile.ts'
import { knocksOf, putKnock } from './records.ts'

/** Somebody knocked on the link in this person’s profile. Only computers knock. */
export async function knockFrame(n: FeatureState, frame: Frame) {
  if (isPinnedFriend(n, frame.handle)) return count(n, 'knock')
  const knocker = await fromStranger(n, frame, ({ kind }) => kind === 'mac')
  if (!knocker) return
  const { handle, root, head, device, body } = knocker
  if (typeof body.token !== 'string' || isPinnedFriend(n, handle)) return count(n, 'knock')
  const profile = profileOf(n)
  if (profile?.replaced?.includes(body.token)) {
    oweAnswer(n, device, { said: 'revoked' })
    log(n, 'a knock came on an old link in this profile: answered that it knocks no more')
    return
  }
  // Another computer of this person’s may know it.
  if (body.token !== profile?.token) return count(n, 'knock')
  const line = cutLine(knockLineOf(body.line))
  if (!line) return count(n, 'knock')

  letGoEnds(n, [device])
  const earlier = knocksOf(n).find((knock) => knock.handle === handle && knock.dir === 'in')
  const compare = earlier?.root === root ? earlier.compare : undefined
  // It says that the knock came, or that would come again and again.
  oweAnswer(n, device, { said: 'compare', key: root, pressed: compare?.mine ?? null })
  if (earlier?.root === root && earlier.line === line) return

  putKnock(n, {
    handle,
    dir: 'in',
    root,
    head,
    line,
    at: n.sw.now(),
    compare: compare ?? {},
    ...present({ key: meAs(n)?.root, name: nameOf(body.name) }),
    ...alike(n, handle),
  })
  log(
    n,
    earlier
      ? 'a second knock from the same handle took the first one’s place'
      : 'a knock came: it waits in its own thread',
  )
  reconcile(n)
  changed(n)
}

/** Anybody may write one, of any length. */
const LINE_MOST = 1_000

/** Half a letter at its end would be none. */
function cutLine(line: string | undefined): string | undefined {
  return line?.slice(0, LINE_MOST).replace(/[\uD800-\uDBFF]$/, '')
}

function isPinnedFriend(n: FeatureState, handle: string | undefined): boolean {
  return pinnedOf(n).some((friend) => friend.handle === handle)
}

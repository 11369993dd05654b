import { type Answered, isAnswerTo, knockAsk, noteAnswered } from '../../carrying/answered.ts'
import { changed } from '../../device/told.ts'
import { reconcile } from '../../link/reconcile.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Knock } from '../../types/friends.ts'
import { letGoAnswers, oweAll } from '../answers/owe.ts'
import { compareWith, pressedOf } from '../compare.ts'
import { computersOn } from '../devices.ts'
import { isOfFormer } from '../former.ts'
import { LINK_SAYS } from '../says.ts'
import { befriend } from './befriend.ts'
import { changeKnocks, knockOf, knocksOf, writeKnocks } from './records.ts'
import { KNOCK_SAYS } from './says.ts'

/** The person’s press on the key pictures of a knock; without one it asks for the other side’s. */
export function compareKnock(n: FeatureState, handle: string, press: unknown) {
  const knock = knockOf(n, handle)
  if (knock.gone) throw KNOCK_SAYS.gone()
  if (isOfFormer(n, knock)) throw LINK_SAYS.former(handle)
  const pressed = pressedOf(press)
  const compare = compareWith(n, knock.compare, { mine: pressed })
  if (pressed) changeKnocks(n, knock, { compare })

  const { mine, theirs } = compare
  const asks = pressed ? {} : { ask: true as const }
  const answer = { said: 'compare' as const, key: knock.root, pressed: mine ?? null, ...asks }
  oweAll(n, computersOn(knock.head), answer)
  if (mine === 'same' && theirs === 'same') befriend(n, knock)
  else changed(n)
}

/** The person’s “Not now” to a knock that came, on this computer and all others of theirs. */
export function leaveKnock(n: FeatureState, handle: string) {
  const knock = knocksOf(n).find((one) => one.handle === handle && one.dir === 'in')
  dropKnock(n, handle, 'in')
  if (knock) noteAnswered(n, knockAsk(knock), false)
}

export function knockLeftElsewhere(n: FeatureState, answer: Answered) {
  const knock = knocksOf(n).find((one) => one.dir === 'in' && knockAsk(one) === answer.what)
  if (knock && isAnswerTo(answer, knock.at)) dropKnock(n, knock.handle, 'in')
}

/** “Not now” to a knock that came, or taking back one’s own. Nothing tells the other side. */
export function dropKnock(n: FeatureState, handle: string, dir: Knock['dir']) {
  const knocks = knocksOf(n)
  const target = knocks.find((knock) => knock.handle === handle && knock.dir === dir)
  if (!target) return
  const others = knocks.filter((knock) => knock !== target)
  writeKnocks(n, others)
  if (!others.some((knock) => knock.handle === handle)) {
    letGoAnswers(
      n,
      computersOn(target.head).map(({ id }) => id),
    )
  }
  reconcile(n)
  changed(n)
}

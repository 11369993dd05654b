import { blocked, type Caller, inTurn, isRecord } from '#packages/contracts'
import { chainOf, phonesOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import { perState } from '../per-state.ts'
import { type OwnAnswer, own } from '../threads/own.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { TESSARY_CALLER } from './shared-theme.ts'

const HANDED = 'handedThemes'

type Phone = NonNullable<Caller['device']>

/** Themes are handed over one at a time: two askings at once must not bring them twice. */
const handInTurn = perState(inTurn)

/** A phone picked the theme that all devices share. */
export async function sharedFrom(n: FeatureState, phone: Phone, body: unknown): Promise<OwnAnswer> {
  if (!phonesOf(n).some(({ id }) => id === phone.id)) {
    throw blocked(
      'Only a device of yours picks a theme for your devices.',
      'Add the device to this home first.',
    )
  }
  const { id, at } = isRecord(body) ? body : {}
  const answer = await settings(n, '/settings/themes/shared', { id, at })
  if (answer.status === 200) {
    const isShared = isRecord(answer.body) && answer.body.taken === true
    const what = isShared ? 'is the shared one now' : 'came after a newer pick'
    log(n, `a theme picked on a device ${what}`)
  }
  return answer
}

/** The phone that began the person’s list hands over, once, the themes that it kept. */
export function handedThemes(n: FeatureState, phone: Phone, body: unknown): Promise<OwnAnswer> {
  return handInTurn(n)(() => handThemes(n, phone, body))
}

export function forgetHanded(n: FeatureState) {
  n.h.state.del(HANDED)
}

async function handThemes(n: FeatureState, phone: Phone, body: unknown): Promise<OwnAnswer> {
  const [first] = chainOf(n)
  if (!first?.lite || first.by !== phone.id) {
    throw blocked(
      'Only the phone that was your list’s root hands its themes over.',
      'Pick a theme on this computer instead.',
    )
  }
  if (n.h.state.get(HANDED, false)) return { status: 200, body: { taken: true } }

  const { mine, using } = isRecord(body) ? body : {}
  const answer = await settings(n, '/settings/themes/handed', { from: phone.name, mine, using })
  if (answer.status !== 200) return answer
  n.h.state.set(HANDED, true)
  log(n, 'the themes the phone kept came here, to Make it yours')
  return { status: 200, body: { taken: true } }
}

async function settings(n: FeatureState, path: string, body: object): Promise<OwnAnswer> {
  if (!n.app) return { status: 503, body: { error: 'the engine isn’t ready' } }
  return own(n, TESSARY_CALLER, 'POST', path, body)
}

import { aboutOf, isRecord, nameOf, present } from '#packages/contracts'
import { background } from '../background.ts'
import { withForm } from '../device/form.ts'
import { trustedOf, writePhones } from '../device/records.ts'
import { log } from '../device/told.ts'
import type { TrustedPhone } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { send } from './send.ts'
import { themeAtHello } from './shared-theme.ts'

/** Says hello to a phone that is on, once each time that it comes on. */
export function greet(n: FeatureState, phone: TrustedPhone) {
  const presence = n.presence.get(phone.id)
  const me = withForm(n)
  if (!presence || presence.greeted || !me) return
  const { name, form, system } = me
  const hello = { kind: 'mac', ...present({ name, form, system }) }
  if (send(n, phone, 'hello', hello) === undefined) return
  n.presence.set(phone.id, { ...presence, greeted: true })
  void background(n, 'sending the shared theme', () => themeAtHello(n, phone))
}

/** Keeps what a phone’s hello says of it; what it doesn’t say stays as it was. */
export function keepPhoneName(n: FeatureState, phone: TrustedPhone, body: unknown) {
  if (!isRecord(body) || body.kind !== 'phone' || typeof body.name !== 'string') return
  const about = { name: nameOf(body.name) ?? phone.name, ...aboutOf(body) }
  const { name, form = phone.form, browser = phone.browser } = about
  if (name === phone.name && form === phone.form && browser === phone.browser) return

  writePhones(
    n,
    trustedOf(n).map((kept) => (kept.id === phone.id ? { ...kept, ...about } : kept)),
  )
  const joined = n.pairing?.joined
  if (n.pairing && joined?.id === phone.id) n.pairing.joined = { ...joined, ...about }
  const what = name === phone.name ? 'said what it is' : 'goes by a new name'
  log(n, `the device ${what} (${phone.id.slice(0, 8)})`)
}

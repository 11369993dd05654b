import { isRecord, nameOf, present, workOf } from '#packages/contracts'
import type { ChainDevice } from '#packages/contracts/tessary-crypto.ts'
import { withForm } from '../device/form.ts'
import { chainOf, macNamesOf, ownOthers, writeMacs } from '../device/records.ts'
import { changed } from '../device/told.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { send } from './send.ts'

/**
 * Only the computer that signed another one in was told its name. All others, and everybody after a
 * recovery file, hear it from the computer itself: who loses one must know which to take off.
 */
export function greetComputer(n: FeatureState, id: string) {
  const computer = ownOthers(n).find((other) => other.id === id)
  const me = withForm(n)
  if (!computer || !me) return
  const { name, form, system } = me
  send(n, computer, 'hello', { kind: 'mac', ...present({ name, form, system }) })
}

export function keepComputerName(n: FeatureState, device: ChainDevice, body: unknown) {
  if (device.kind !== 'mac' || !isRecord(body) || body.kind !== 'mac') return
  const { id, signPub, sealPub, since } = device
  const names = macNamesOf(n)
  const before = names.find((computer) => computer.id === id)
  const name = nameOf(body.name) ?? before?.name ?? ''
  const about = workOf(body)
  const { form = before?.form, system = before?.system } = about
  if (before && name === before.name && form === before.form && system === before.system) return

  const joined = before?.joined ?? chainOf(n)[since - 1]?.at ?? n.sw.now()
  const record = { id, signPub, sealPub, name, joined, ...present({ form, system }) }
  writeMacs(n, before ? names.map((one) => (one.id === id ? record : one)) : [...names, record])
  changed(n)
}

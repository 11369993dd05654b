import { platformWords } from '#packages/os'
import { isOn } from '../device/island.ts'
import { deviceOf, personOf, phonesOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** "@ada on Studio; Pixel (on), iPad (off)" */
export function stateInWords(n: FeatureState): string {
  const computer = `this ${platformWords().computer}`
  const person = personOf(n)
  if (!person) return `T${computer.slice(1)} hasn’t joined the Tessary`
  const phones = phonesOf(n).map(({ id, name }) => `${name} (${isOn(n, id) ? 'on' : 'off'})`)
  const name = deviceOf(n)?.name ?? computer
  return `@${person.handle} on ${name}; ${phones.join(', ') || 'no phone yet'}`
}

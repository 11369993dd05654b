import { present } from '#packages/contracts'
import { isOn } from '../device/island.ts'
import { chainOf, deviceOf, macsOf, phonesOf } from '../device/records.ts'
import type { ViewFields } from '../types/areas.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { about } from './about.ts'
import { signedOf, signerNames } from './signed.ts'

/** This device, and the others of its person. */
export function devicesView(n: FeatureState): ViewFields {
  const signed = signedOf(chainOf(n), signerNames(n))
  const device = deviceOf(n)
  const seenAt = (id: string) => n.presence.get(id)?.seen
  return {
    device: device
      ? present({
          id: device.id,
          name: device.name,
          form: device.form,
          system: device.system,
          signed: signed.get(device.id),
        })
      : null,
    phones: phonesOf(n).map((phone) =>
      present({
        id: phone.id,
        name: phone.name,
        ...about(phone),
        joined: phone.joined,
        on: isOn(n, phone.id),
        seen: seenAt(phone.id),
        signed: signed.get(phone.id),
      }),
    ),
    macs: macsOf(n).map(({ id, name, form, system, joined, machine }) =>
      present({
        id,
        name,
        form,
        system,
        joined,
        signed: signed.get(id),
        on: isOn(n, id),
        seen: seenAt(id),
        machine,
      }),
    ),
  }
}

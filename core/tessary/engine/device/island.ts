import { type Caller, present } from '#packages/contracts'
import type { FeatureState } from '../types/feature-state.ts'
import { formOfName } from './form.ts'
import { homeNamed, pictureLink } from './home.ts'
import { deviceOf, personOf, phonesOf } from './records.ts'

/** This home with its computer and its phones, as a phone shows it. */
export async function island(n: FeatureState, caller: Caller) {
  const { name = null, picture } = await homeNamed(n)
  const pic = (await pictureLink(picture)) ?? null
  const at = n.sw.now()
  const device = deviceOf(n)
  const computer = device && {
    id: device.id,
    name: device.name,
    form: device.form ?? 'macbook',
    ...present({ system: device.system }),
    on: true,
    seen: at,
  }
  const asking = caller.origin === 'device' ? caller.device?.id : undefined
  const phones = phonesOf(n).map(({ id, name, form = formOfName(name), browser }) => ({
    id,
    name,
    form,
    on: isOn(n, id),
    seen: n.presence.get(id)?.seen ?? null,
    ...present({ here: id === asking || undefined, browser }),
  }))
  return {
    home: { name, pic },
    handle: personOf(n)?.handle ?? null,
    devices: [...(computer ? [computer] : []), ...phones],
    at,
  }
}

/** Whether one of the person’s own devices can be reached now. */
export function isOn(n: FeatureState, device: string): boolean {
  return n.link?.isOpen() === true && n.presence.get(device)?.on === true
}

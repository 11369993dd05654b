import { isRecord } from '../is-record.ts'
import { present } from '../present.ts'

/** The forms of phones and browsers. */
export const WEB_FORMS = ['phone', 'tablet', 'desktop'] as const
export type WebForm = (typeof WEB_FORMS)[number]

/** The forms of the devices that can run work: computers, and container machines. */
export const WORK_FORMS = ['macbook', 'mini', 'laptop', 'desktop', 'compute'] as const
export type WorkForm = (typeof WORK_FORMS)[number]

export const DEVICE_FORMS = [...WORK_FORMS, 'phone', 'tablet'] as const
export type DeviceForm = (typeof DEVICE_FORMS)[number]

export const DEVICE_SYSTEMS = ['mac', 'linux', 'windows'] as const
export type DeviceSystem = (typeof DEVICE_SYSTEMS)[number]

export function isWebForm(value: unknown): value is WebForm {
  return WEB_FORMS.includes(value as WebForm)
}

export function isWorkForm(value: unknown): value is WorkForm {
  return WORK_FORMS.includes(value as WorkForm)
}

export function isDeviceSystem(value: unknown): value is DeviceSystem {
  return DEVICE_SYSTEMS.includes(value as DeviceSystem)
}

/** The system of a work device, guessed from its form when it doesn’t say. */
export function systemOfWork(device: { form?: unknown; system?: unknown }): DeviceSystem {
  if (isDeviceSystem(device.system)) return device.system
  return ['compute', 'laptop', 'desktop'].includes(String(device.form)) ? 'linux' : 'mac'
}

/** What a device says of itself as a work device; nothing when it is none. */
export function workOf(value: unknown): { form?: WorkForm; system?: DeviceSystem } {
  if (!isRecord(value) || !isWorkForm(value.form)) return {}
  const { form } = value
  // These two are always Macs, so that they needn’t say so.
  const silent = !isDeviceSystem(value.system) && (form === 'macbook' || form === 'mini')
  return present({ form, system: silent ? undefined : systemOfWork(value) })
}

/** What a phone or a browser says of itself. */
export function aboutOf(value: unknown): { form?: WebForm; browser?: string } {
  if (!isRecord(value)) return {}
  return present({
    form: isWebForm(value.form) ? value.form : undefined,
    browser: browserLineOf(value.browser),
  })
}

/** A browser’s name as one short line. */
export function browserLineOf(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  return value.replace(/\s+/g, ' ').trim().slice(0, 64) || undefined
}

/** What a newly offered device says of itself. Only work devices come by a pasted link. */
export function offerAboutOf(value: unknown, by: string) {
  return by === 'link' ? workOf(value) : aboutOf(value)
}

/** As what a newly offered device goes on the device list. */
export function kindOfOffer(by: string, form?: unknown): 'web' | 'machine' | 'mac' {
  if (by !== 'link') return 'web'
  return form === 'compute' ? 'machine' : 'mac'
}

import {
  type DevicePick,
  isRecord,
  pickOf,
  present,
  saysWhere,
  type WorkDevice,
} from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { ChatRecord } from './rows.ts'

/** A device that a chat’s turns can run on. */
export interface ChatDevice extends WorkDevice {
  /** Such as "macbook". */
  form?: string
}

/** The person’s devices. */
export interface KnownDevices {
  /** This one. */
  here?: ChatDevice
  /** Their work devices, this one among them. */
  work: ChatDevice[]
  /** The ids of those that are on now. */
  on: string[]
}

/** The device pick of a chat. */
export interface DeviceWhere {
  pick: DevicePick<ChatDevice>
  /** The person has more than one work device. */
  says: boolean
}

const READ = 'tessary.read_devices'
const NONE: KnownDevices = { work: [], on: [] }

/** The person’s devices, read once for everybody and again after each change of theirs. */
export function devicesOf(e: Pick<Engine, 'registry' | 'dispatch' | 'events'>) {
  let reading: Promise<KnownDevices> | undefined
  let last: KnownDevices | undefined
  let generation = 0
  let listening = false

  function listen() {
    if (listening) return
    listening = true
    e.events.subscribe(({ events }) => {
      if (!events.some((event) => event.kind === 'app' && event.app === 'tessary')) return
      generation++
      reading = undefined
      last = undefined
    })
  }

  async function read() {
    const begun = generation
    const devices = await e
      .dispatch(READ, {}, { origin: 'app', app: 'chat' })
      .then(({ data }) => devicesIn(data))
      .catch(() => NONE)
    if (begun === generation) last = devices
    return devices
  }

  return {
    async load(): Promise<KnownDevices> {
      listen()
      if (!e.registry.get(READ)) return NONE
      reading ??= read()
      return reading
    },
    /** The last ones read, until they change. */
    now: () => last,
  }
}

/** The device that a chat’s turns run on. */
export function deviceOfThread(
  chat: Pick<ChatRecord, 'device'>,
  devices: KnownDevices | undefined,
): (ChatDevice & { here: boolean }) | undefined {
  const here = devices?.here
  if (!here) return undefined
  const device = devices.work.find(({ id }) => id === chat.device?.id) ?? here
  return { ...device, here: device.id === here.id }
}

/** The pick between this device and the one that the chat keeps. */
export function whereOf(devices: KnownDevices, kept?: string): DeviceWhere {
  const { here, work, on } = devices
  const device = work.find(({ id }) => id === kept)
  const rows = here ? [here, ...(device && device.id !== here.id ? [device] : [])] : []
  const picked = deviceOfThread({ device }, devices)
  return {
    pick: pickOf(here?.id, rows, on, undefined, picked?.id),
    says: saysWhere(work.length),
  }
}

/** Only what is kept of a device, without the marks of a pick. */
export function plainDevice({ id, name, form }: ChatDevice): ChatDevice {
  return present({ id, name, form })
}

function devicesIn(data: unknown): KnownDevices {
  if (!isRecord(data)) return NONE
  const here = deviceIn(data.here)
  return present({
    here,
    work: listIn(data.work).flatMap((entry) => deviceIn(entry) ?? []),
    on: listIn(data.on).filter((entry) => typeof entry === 'string'),
  })
}

function deviceIn(value: unknown): ChatDevice | undefined {
  if (!isRecord(value)) return undefined
  const { id, name, form } = value
  if (typeof id !== 'string' || typeof name !== 'string') return undefined
  return present({ id, name, form: typeof form === 'string' ? form : undefined })
}

function listIn(value: unknown): unknown[] {
  return Array.isArray(value) ? value : []
}

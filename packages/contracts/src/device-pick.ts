/** A computer that can run work for the person. */
export interface WorkDevice {
  id: string
  name: string
}

export type PickRow<Device extends WorkDevice> = Device & {
  /** It is on at this moment. */
  on: boolean
  /** It is this computer. */
  here?: true
  picked?: true
}

export interface DevicePick<Device extends WorkDevice> {
  /** Show nothing, the one device that it must be, or a choice. */
  form: 'hidden' | 'forced' | 'picked'
  device?: PickRow<Device>
  /** The chosen device first, then the others in the order given. */
  rows: PickRow<Device>[]
}

/** On which work device a job runs, and what the window shows of that. */
export function pickOf<Device extends WorkDevice>(
  here: string | undefined,
  workDevices: readonly Device[],
  on: readonly string[],
  lastUsed?: string,
  kept?: string,
): DevicePick<Device> {
  const devices = new Map<string, Device>()
  for (const device of workDevices) {
    if (!devices.has(device.id)) devices.set(device.id, device)
  }

  const isOn = (id: string) => id === here || on.includes(id)
  const onList = (id: string | undefined) => (id && devices.has(id) ? id : undefined)
  const picked = onList(kept) ?? onList(here) ?? firstChoice([...devices.keys()], lastUsed, isOn)

  const rows = [...devices.values()]
    .sort((a, b) => Number(b.id === picked) - Number(a.id === picked))
    .map(
      (device): PickRow<Device> => ({
        ...device,
        on: isOn(device.id),
        ...(device.id === here ? { here: true } : {}),
        ...(device.id === picked ? { picked: true } : {}),
      }),
    )
  const [device] = rows
  if (!device) return { form: 'hidden', rows }
  if (rows.length > 1) return { form: 'picked', device, rows }
  return { form: device.here ? 'hidden' : 'forced', device, rows }
}

/** Whether the window says at all where work runs. */
export function saysWhere(count: number): boolean {
  return count > 1
}

/** The device used last if it is on, else the first that is on; none on: as if all were. */
function firstChoice(ids: string[], lastUsed: string | undefined, isOn: (id: string) => boolean) {
  const awake = ids.filter(isOn)
  const choice = awake.length > 0 ? awake : ids
  return choice.find((id) => id === lastUsed) ?? choice[0]
}

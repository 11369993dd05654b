import { isWorkForm, type WorkForm } from '#packages/contracts'
import { isOn } from '../device/island.ts'
import { deviceOf, macsOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'

interface WorkDevice {
  id: string
  name: string
  form?: WorkForm
}

/** The devices on which the person’s work can run, this one first. */
export function workDevices(n: FeatureState) {
  const device = deviceOf(n)
  if (!device) {
    const none: WorkDevice[] = []
    return {
      summary: 'No device code on this device yet',
      data: { here: null, work: none, on: [] as string[] },
    }
  }
  const here = workDevice(device)
  const others = macsOf(n).map(workDevice)
  const on = others.map(({ id }) => id).filter((id) => isOn(n, id))
  const work = [here, ...others]
  const summary =
    others.length > 0 ? `${work.length} work devices` : `${here.name}, your one work device`
  return { summary, data: { here, work, on } }
}

function workDevice({ id, name, form }: WorkDevice): WorkDevice {
  return { id, name: name || 'Another computer', ...(isWorkForm(form) && { form }) }
}

import { compute } from '../state/compute.ts'

/** Keeps this computer awake as long as one of its machines runs. */
export function keepAwake(): void {
  const { machines, world } = compute()
  if (machines.all().some(({ state }) => state === 'running')) world.awake.hold()
  else world.awake.letGo()
}

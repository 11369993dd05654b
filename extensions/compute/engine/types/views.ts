import type { ComputeOffer, DriverFound, ProviderId } from '#packages/compute-providers'
import type { MachineRow } from './machine.ts'
import type { Getting, Making } from './making.ts'
import type { Here } from './world.ts'

/** GET `/compute/providers` */
export interface ProvidersView extends Here {
  providers: ProviderView[]
}

export interface ProviderView {
  id: ProviderId
  name: string
  local: boolean
  found: DriverFound
  getting?: Getting
  /** How many of the person’s machines are its. */
  machines: number
  offers: ComputeOffer[]
}

/** GET `/compute/machines` */
export interface MachinesView {
  machines: MachineView[]
  /** This computer can be kept awake for them. */
  awake: boolean
}

export interface MachineView extends MachineRow {
  /** The provider’s name. */
  driver: string
  sizeName: string
  making?: Making
}

/** GET `/compute/machines/:id/open`, which the desktop shell asks. */
export interface MachineDoor {
  name: string
  door: string
  token: string
}

/** GET `/compute/providers/:id/footprint` */
export interface Footprint {
  bytes: number
  /** The bytes in words. */
  size: string
  machines: string[]
}

/** DELETE `/compute/machines/:id`: whether it also left the person’s devices, else why not. */
export type Removed = { told: true } | { told: false; said: string }

import type {
  ComputeDriver,
  ComputeOffer,
  DriverFound,
  ProviderId,
} from '#packages/compute-providers'
import type { inTurn } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { MachineRow } from './machine.ts'
import type { Getting, Making } from './making.ts'
import type { ComputeWorld } from './world.ts'

type Turns = ReturnType<typeof inTurn>

export interface ComputeState {
  e: Engine
  machines: Machines
  drivers: ComputeDriver[]
  world: ComputeWorld
  /** By machine. */
  making: Map<string, Making>
  /** What each provider last said, as asking it starts programs. */
  found: Map<ProviderId, Promise<DriverFound>>
  offers: Map<ProviderId, Promise<ComputeOffer[]>>
  getting: Map<ProviderId, Getting>
  /** Work on a provider waits for the last one. */
  settling: Map<ProviderId, Promise<void>>
  /** How many machines it is making or starting now: meanwhile it isn’t let go. */
  inMake: Map<ProviderId, number>
  /** By machine: it is started, stopped and removed one after another. */
  turns: Map<string, Turns>
  /** Machines are asked for one after another. */
  ordering: Turns
  /** And they join so: this computer has one join open at a time. */
  joining: Turns
  /** Aborted at the engine’s end: after it nothing may write. */
  closed: AbortSignal
}

/** The machines of this home, in the order they were made. Each change is written at once. */
export interface Machines {
  all(): MachineRow[]
  get(id: string): MachineRow | undefined
  /** Replaces the one with its id, which keeps its place. */
  put(...rows: MachineRow[]): void
  del(id: string): void
}

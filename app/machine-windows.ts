import type { FetchLike } from '#packages/store/light.ts'
import { notBuilt } from './not-built.ts'

/** The way into a machine’s engine. */
export interface MachineDoor {
  name: string
  door: string
  token: string
}

/** Which window is open on which machine. */
export interface MachineWindows {
  opened(window: number, machine: string, door: MachineDoor): void
  closed(window: number): void
  /** The window that is open on a machine. */
  windowOf(machine: string): number | undefined
  /** A machine’s window is given its machine’s engine, any other the app’s own answer. */
  engineFor<Answer>(window: number, app: Answer): Answer | { url: string; token: string }
  isMachine(window: number): boolean
}

export function machineWindows(): MachineWindows {
  return notBuilt('machineWindows')
}

/** Asks the app’s engine for the door of one of its machines. */
export async function doorOf(
  engine: { url?: string; token: string; fetch: FetchLike },
  machine: string,
): Promise<MachineDoor> {
  return notBuilt('doorOf', engine, machine)
}

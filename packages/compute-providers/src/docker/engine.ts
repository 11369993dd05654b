import type { DriverWorld } from '../driver-world.ts'
import type { Exec } from '../types.ts'
import { ownVm } from './own-vm.ts'
import type { ComputeRuntime } from './runtime.ts'

/** A container engine as the driver’s commands use it. */
export interface Engine {
  world: DriverWorld
  runtime: ComputeRuntime
  /** It runs in the app’s own virtual machine. */
  own: boolean
  /** Runs one command of the engine’s command line. */
  run(args: string[], options?: Parameters<Exec>[2]): ReturnType<Exec>
  /** Its own virtual machine doesn’t run, and so none of its containers does. */
  asleep(): Promise<boolean>
}

export function engineOf(world: DriverWorld, runtime: ComputeRuntime): Engine {
  const { bin, pre, env } = runtime
  const own = runtime.kind === 'own-colima'
  return {
    world,
    runtime,
    own,
    run: (args, options) =>
      world.exec(bin, [...pre, ...args], { ...options, env: { ...env, ...options?.env } }),
    asleep: async () => own && !(await ownVm(world))?.running,
  }
}

import { notBuilt } from '../state/not-built.ts'
import type { Memory } from '../types/calls.ts'

export function memoryNow(): Memory {
  return notBuilt('memoryNow')
}

/** Undefined where the system doesn’t tell. */
export function chipName(): string | undefined {
  return notBuilt('chipName')
}

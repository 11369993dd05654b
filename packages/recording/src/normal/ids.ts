import { notBuilt } from '../not-built.ts'
import type { FoundId } from '../types/index.ts'

/** The value with placeholders for UUIDs and ids of ours. */
export function standStill<Value>(value: Value): Value {
  return notBuilt('standStill', value)
}

/** In the order of the canonical text. */
export function uuidsIn(value: unknown): string[] {
  return notBuilt('uuidsIn', value)
}

/** The ids of ours, members sorted. */
export function idsIn(value: unknown): FoundId[] {
  return notBuilt('idsIn', value)
}

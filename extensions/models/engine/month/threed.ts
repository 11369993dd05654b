import type { LibraryModel } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { ThreedRow } from '../types.ts'

/** Undefined for a model that makes no 3D models. */
export function threedRow(
  _model: LibraryModel,
  _missing: ReadonlySet<string>,
): ThreedRow | undefined {
  return notHereYet('threedRow')
}

/** What the 3D app keeps; undefined when there is nothing to read. */
export function threedMemory(): { get<T>(key: string, fallback: T): T } | undefined {
  return notHereYet('threedMemory')
}

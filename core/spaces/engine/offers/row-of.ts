import { notHereYet } from '../not-here-yet.ts'
import type { SourceRow, SourceView } from '../types.ts'

/** `connected`: the ids of the connected connectors, in their order. */
export function rowOf(_source: SourceView, _connected: string[]): SourceRow {
  return notHereYet('rowOf')
}

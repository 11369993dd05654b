import type { GraphNode } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { ReadFrom } from '../types.ts'

/** What a step does, in words. */
export function doing(_node: GraphNode, _says: ReadFrom['says']): string {
  return notHereYet('doing')
}

/** What it did. */
export function done(_node: GraphNode, _says: ReadFrom['says']): string {
  return notHereYet('done')
}

import type { GraphNode, GraphValue } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'

export function valueWords(_value: GraphValue): string {
  return notHereYet('valueWords')
}

/** What a step is given, in one line of at most 140 characters. */
export function inputOf(_node: GraphNode): string {
  return notHereYet('inputOf')
}

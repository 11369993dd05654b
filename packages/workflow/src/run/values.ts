import type { GraphCondition, GraphValue } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { ValueScope } from './types.ts'

/** A value that isn’t there; its message names the path. */
export class Unreadable extends Error {}

export function valueAt(_value: GraphValue, _scope: ValueScope): unknown {
  return notHereYet('valueAt')
}

/** A value as a template takes it: a whole result gives that step’s own text, not its data’s. */
export function placedText(_value: GraphValue, _scope: ValueScope): string {
  return notHereYet('placedText')
}

export function holds(_condition: GraphCondition, _scope: ValueScope): boolean {
  return notHereYet('holds')
}

import type { GraphCondition, GraphValue, Guard } from './graph.ts'
import { notHereYet } from './not-here-yet.ts'

/** Whether a value is `trigger.event`. */
export function isFired(_value: GraphValue): boolean {
  return notHereYet('isFired')
}

/** The events under which a condition comes out so; undefined when it doesn’t decide the event. */
export function firedIf(
  _condition: GraphCondition,
  _holds: boolean,
  _all: readonly string[],
): Set<string> | undefined {
  return notHereYet('firedIf')
}

/** The events, in their order, under which every guard can come out as wanted. */
export function firedUnder(_guards: readonly Guard[], _all: readonly string[]): string[] {
  return notHereYet('firedUnder')
}

/** Whether a condition does nothing but compare `trigger.event` with texts. */
export function eventOnly(_condition: GraphCondition): boolean {
  return notHereYet('eventOnly')
}

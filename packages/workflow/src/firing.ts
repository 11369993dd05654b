import { type GraphCondition, type GraphValue, type Guard, INPUT } from './graph.ts'

/*
 * Which of a program’s events a condition on `trigger.event` lets through. Events are named
 * "<origin>.<kind>".
 */

/** Whether a value is `trigger.event`. */
export function isFired(value: GraphValue): boolean {
  return (
    value.kind === 'result' && value.node === INPUT && value.path.join('\n') === 'trigger\nevent'
  )
}

/** The events under which a condition comes out so; undefined when it doesn’t decide the event. */
export function firedIf(
  condition: GraphCondition,
  holds: boolean,
  all: readonly string[],
): Set<string> | undefined {
  switch (condition.kind) {
    case 'truthy':
      return undefined
    case 'not':
      return firedIf(condition.condition, !holds, all)
    case 'compare': {
      const name = comparedWith(condition)
      if (name === undefined) return undefined
      const same = (condition.operator === '===') === holds
      return new Set(all.filter((event) => (event === name) === same))
    }
    default: {
      const parts = condition.conditions.map((part) => firedIf(part, holds, all))
      const decided = parts.filter((part) => part !== undefined)
      // An and that holds, like an or that fails, needs every part to come out so.
      if ((condition.kind === 'and') === holds) {
        return decided.length > 0
          ? new Set(all.filter((event) => decided.every((part) => part.has(event))))
          : undefined
      }
      return decided.length === parts.length
        ? new Set(all.filter((event) => decided.some((part) => part.has(event))))
        : undefined
    }
  }
}

/** The events, in their order, under which every guard can come out as wanted. */
export function firedUnder(guards: readonly Guard[], all: readonly string[]): string[] {
  const decided = guards.map(({ condition, holds }) => firedIf(condition, holds, all))
  return all.filter((event) => decided.every((events) => events?.has(event) ?? true))
}

/** Whether a condition does nothing but compare `trigger.event` with texts. */
export function eventOnly(condition: GraphCondition): boolean {
  switch (condition.kind) {
    case 'truthy':
      return false
    case 'not':
      return eventOnly(condition.condition)
    case 'compare':
      return comparedWith(condition) !== undefined
    default:
      return condition.conditions.every(eventOnly)
  }
}

/** The text that `trigger.event` is compared with by === or !==. */
function comparedWith({
  left,
  operator,
  right,
}: Extract<GraphCondition, { kind: 'compare' }>): string | undefined {
  if (operator !== '===' && operator !== '!==') return undefined
  const other = isFired(left) ? right : isFired(right) ? left : undefined
  return other?.kind === 'literal' && typeof other.value === 'string' ? other.value : undefined
}

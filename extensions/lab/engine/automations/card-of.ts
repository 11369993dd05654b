import type { Caller } from '#packages/contracts'

/**
 * An automation’s own cards of the tools, as an experiment’s are named by its id: its lines never land on
 * the card that the person has open. Undefined for anybody else.
 */
export function cardOf({ space, automation }: Caller): string | undefined {
  return space?.id === 'lab' && automation ? `auto:${automation.id}` : undefined
}

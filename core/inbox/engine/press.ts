import type { Card } from '#packages/contracts'
import { pressFor } from '#packages/engine'
import { inbox } from './bound.ts'

/** Calls a function as the person’s own press; one that failed throws what its card says. */
export function press(name: string, input: Record<string, unknown>): Promise<Card> {
  return pressFor(inbox().e, name, input)
}

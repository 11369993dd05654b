import type { Card } from '#packages/contracts'
import { pressFor } from '#packages/engine'
import { spaces } from '../bound.ts'

/** Calls a function as the person’s own press; one that failed throws what its card says, as a 400. */
export function press(name: string, input: Record<string, unknown>): Promise<Card> {
  return pressFor(spaces().e, name, input, 400)
}

/** The card’s data, which every function of Spaces answers as a record. */
export function dataOf({ data }: Card): Record<string, unknown> {
  return (data ?? {}) as Record<string, unknown>
}

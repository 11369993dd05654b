import type { Card } from '#packages/contracts'
import { pressFor } from '#packages/engine'
import { lab } from './lab.ts'

/** Calls a function as the person’s own press; one that failed throws what its card says, as a 400. */
export function press(name: string, input: Record<string, unknown>): Promise<Card> {
  return pressFor(lab().e, name, input, 400)
}

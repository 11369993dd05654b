import type { Card } from '#packages/contracts'
import { pressFor } from '#packages/engine'
import { studio } from '../state/studio.ts'

/** Calls a function as the person’s own press; one that failed throws what its card says. */
export async function press(name: string, input: Record<string, unknown>): Promise<Card> {
  return pressFor(studio().e, name, input)
}

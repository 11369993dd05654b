import type { Card } from '#packages/contracts'
import { PRESS } from '#packages/engine'
import { settings } from './bound.ts'

/** Calls a function as the person’s own press, which asks nothing. */
export function press(name: string, input: object): Promise<Card> {
  return settings().e.dispatch(name, input, PRESS)
}

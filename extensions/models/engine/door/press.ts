import type { Card } from '#packages/contracts'
import { PRESS } from '#packages/engine'
import { models } from '../bound.ts'

/** Calls a function as the person’s own press. */
export function press(name: string, input: object): Promise<Card> {
  return models().e.dispatch(name, input, PRESS)
}

/** What the window reads of a press. */
export function dataOf({ data, summary }: Card): unknown {
  return data ?? { line: summary }
}

/** The body’s texts under these names; other values count as absent. */
export function textsOf(body: Record<string, unknown>, ...names: string[]) {
  return Object.fromEntries(
    names.flatMap((name) => {
      const value = body[name]
      return typeof value === 'string' ? [[name, value]] : []
    }),
  )
}

import { defineFunction, type FunctionDef } from '#packages/contracts'
import { priceOf } from '../send/price-of.ts'
import type { MakingKind } from '../types/grid.ts'
import { askedOf } from './asked-of.ts'
import { makingInput } from './making-input.ts'
import { runMaking } from './run-making.ts'

interface Words extends Pick<FunctionDef, 'says' | 'undo'> {
  doing: string
}

/**
 * One of the four functions that have models make something. It asks the person itself above their
 * line; with `asks` set, words from a phone would be refused.
 */
export function makingFunction(kind: MakingKind, { says, doing, undo }: Words) {
  return defineFunction({
    name: `studio.${kind}`,
    tier: 'action',
    says,
    input: makingInput(kind),
    effect: ['spends'],
    makes: kind,
    ...(kind !== 'text' && { who: { role: kind } }),
    ...(undo && { undo }),
    estimate: async (input) => priceOf(askedOf(kind, input)),
    story: {
      doing: () => doing,
      done: (_, { summary }) => summary ?? 'Done',
    },
    run: (input, ctx) => runMaking(kind, input, ctx),
  })
}

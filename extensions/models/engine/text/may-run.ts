import { blocked, type FunctionContext, usd } from '#packages/contracts'
import { allow, allowanceOf, turnOf } from './allowances.ts'
import { askToSpend } from './spending-ask.ts'
import type { TextInput } from './text-input.ts'

/**
 * Passes, or throws the refusal. The first answer of a turn asks the person, unless they made the
 * call themselves; the later ones go by what they said. The estimate is in US dollars.
 */
export async function mayRun(
  input: Pick<TextInput, 'model'>,
  ctx: Pick<FunctionContext, 'ask' | 'caller'>,
  estimate?: number,
): Promise<void> {
  if (ctx.caller.user) return
  const cost = estimate ?? 0
  const allowed = allowanceOf(turnOf(ctx.caller))
  if (allowed) {
    const { most, spent } = allowed
    if (most === undefined || !isMore(spent + cost, most)) return
    throw blocked(
      `This answer would go past the ${usd(most)} you allowed for it (${usd(spent)} spent).`,
      'Ask again, and allow more.',
    )
  }

  const most = await askToSpend(input, ctx, estimate)
  // Its turn may have ended while the person thought.
  const turn = turnOf(ctx.caller)
  if (turn !== undefined) allow(turn, most)
  if (most === undefined || !isMore(cost, most)) return
  throw blocked(
    `This answer may cost ${usd(cost, { about: true })}, more than the ${usd(most)} you allowed.`,
    'Ask again, and allow more.',
  )
}

/** Sums of dollars are a little off: 0.1 and 0.2 come to more than 0.3. */
function isMore(amount: number, most: number) {
  return amount - most > 1e-9
}

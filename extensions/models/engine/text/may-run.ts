import { blocked, type FunctionContext, TessaryError, usd } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { models } from '../bound.ts'
import { type Allowance, allow, allowanceOf, turnOf } from './allowances.ts'
import { askToSpend } from './spending-ask.ts'
import type { TextInput } from './text-input.ts'

type Asker = Pick<FunctionContext, 'ask' | 'caller' | 'run'>

/** The asks that wait for the person, by the calling run: all that it calls meanwhile shares one. */
const waitingAsks = perEngine(() => new Map<string, Promise<Allowance>>())

/**
 * Passes, or throws the refusal. The first answer of a turn asks the person, unless they made the
 * call themselves; the others go by what they said. The estimate, in US dollars, counts as spent
 * until the function that this gives is told the real cost.
 */
export async function mayRun(
  input: Pick<TextInput, 'model'>,
  ctx: Asker,
  estimate?: number,
): Promise<(cost: number) => void> {
  if (ctx.caller.user) return () => {}
  const before = allowanceOf(turnOf(ctx.caller))
  const allowed = before ?? (await askedAllowance(input, ctx, estimate))
  const { most, spent } = allowed
  const cost = estimate ?? 0
  if (most !== undefined && isMore(spent + cost, most)) {
    throw blocked(
      before || spent > 0
        ? `This answer would go past the ${usd(most)} you allowed for it (${usd(spent)} spent).`
        : `This answer may cost ${usd(cost, { about: true })}, more than the ${usd(most)} you allowed.`,
      'Ask again, and allow more.',
    )
  }
  allowed.spent += cost
  return (charged) => {
    allowed.spent += charged - cost
  }
}

async function askedAllowance(
  input: Pick<TextInput, 'model'>,
  ctx: Asker,
  estimate?: number,
): Promise<Allowance> {
  const { run } = ctx.caller
  if (run === undefined) return ask()
  const asks = waitingAsks()
  const waiting = asks.get(run)
  if (waiting) {
    return waiting.catch((error) => {
      // Only the call that asked was stopped.
      const goesOn = error instanceof TessaryError && error.status === 499
      if (!goesOn || models().e.runs.isStopped(ctx.run.id)) throw error
      return askedAllowance(input, ctx, estimate)
    })
  }
  const answer = ask().finally(() => asks.delete(run))
  asks.set(run, answer)
  return answer

  async function ask() {
    const most = await askToSpend(input, ctx, estimate)
    // Its turn may have ended while the person thought.
    return allow(turnOf(ctx.caller), most)
  }
}

/** Sums of dollars are a little off: 0.1 and 0.2 come to more than 0.3. */
function isMore(amount: number, most: number) {
  return amount - most > 1e-9
}

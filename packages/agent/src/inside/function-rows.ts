import { z } from 'zod'
import type { Effect, FunctionDef, Tier } from '#packages/contracts'
import type { Call } from './types.ts'

/** A function of this computer, as `apps.list_functions` tells it. */
interface FunctionRow {
  name: string
  app: string
  tier: Tier
  says: string
  effect: Effect[]
  /** JSON Schema. */
  input: Record<string, unknown> | null
}

/** The functions that these names allow, each calling the engine’s own. */
export async function functionsOf(allow: string[], call: Call): Promise<FunctionDef[]> {
  const card = await call('apps.list_functions', { names: allow })
  return ((card.data ?? []) as FunctionRow[]).map((row) => functionOf(row, call))
}

function functionOf({ name, app, tier, says, effect, input }: FunctionRow, call: Call) {
  return {
    name,
    app,
    tier,
    says,
    effect,
    input: zodOf(input),
    story: { doing: () => says, done: (_, result) => result.summary || 'Done' },
    async run(args) {
      const { summary, data } = await call(name, args)
      return data === undefined ? { summary } : { summary, data }
    },
  } satisfies FunctionDef
}

/** The engine checks each call itself, so that what can’t be said here is let through. */
function zodOf(input: FunctionRow['input']): z.ZodType {
  const anyFields = z.record(z.string(), z.unknown())
  try {
    return input ? z.fromJSONSchema(input) : anyFields
  } catch {
    return anyFields
  }
}

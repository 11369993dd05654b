import { z } from 'zod'
import type { FunctionContext } from '#packages/contracts'
import { convertState } from '../state/convert-state.ts'

const FACTS = z.object({ title: z.string().optional(), file: z.string().optional() })

/** What Studio tells of an item; nothing when it isn’t there. Never rejects. */
export async function itemFacts(
  ctx: FunctionContext,
  item: string,
): Promise<z.output<typeof FACTS>> {
  if (!convertState().e.registry.get('studio.item')) return {}
  try {
    const { state, data } = await ctx.call('studio.item', { item })
    return state === 'done' ? FACTS.parse(data) : {}
  } catch {
    return {}
  }
}

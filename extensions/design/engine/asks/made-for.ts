import type { FunctionContext } from '#packages/contracts'
import type { MadeFor } from '../types/rows.ts'

/** Whom a new design is made for: the chat that asked for it, when one did. */
export function madeFor({
  caller: { chat },
  things,
}: Pick<FunctionContext, 'caller' | 'things'>): MadeFor | undefined {
  if (!chat) return undefined
  const thing = things.get(`chat:${chat}`)
  return { app: 'chat', label: 'Made for Chat', ...(thing && { ref: things.ref(thing) }) }
}

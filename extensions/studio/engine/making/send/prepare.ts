import { notBuilt } from '../../state/not-built.ts'
import type { MakingAsk, PreparedRequest } from '../types/ask.ts'

/** Reads an ask. A send is strict: it throws what a price only tells in `refused`. */
export async function prepare(
  ask: MakingAsk,
  { strict = false }: { strict?: boolean } = {},
): Promise<PreparedRequest> {
  return notBuilt('preparing', ask, strict)
}

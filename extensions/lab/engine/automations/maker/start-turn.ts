import type { Worker } from '#packages/models'
import { notBuilt } from '../../not-built.ts'
import type { StartedMaking } from '../../types/automations.ts'

/**
 * Has the maker write a new automation, or change the one of this id, and doesn’t wait for it. A turn that
 * works on it already hears the words instead. Throws 400, 402 and 404.
 */
export async function startTurn(
  words: string,
  { id, worker, run }: { id?: string; worker?: Worker; run?: string } = {},
): Promise<StartedMaking> {
  return notBuilt('making an automation', words, id, worker, run)
}

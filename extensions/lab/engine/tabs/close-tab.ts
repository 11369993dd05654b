import { notBuilt } from '../not-built.ts'
import type { ChatAnswer, ClosedTab } from '../types/tabs.ts'

/** Ends what a tab holds and takes it off the list; `chat` is what becomes of the chat beside it. */
export async function closeTab(
  address: string,
  options: { chat?: ChatAnswer } = {},
): Promise<ClosedTab> {
  return notBuilt('a tab that closes', address, options)
}

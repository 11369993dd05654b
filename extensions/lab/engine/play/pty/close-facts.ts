import { notBuilt } from '../../not-built.ts'
import type { CardOf } from '../../types/play.ts'
import type { CloseFacts } from '../../types/pty.ts'

/** What still runs on a card, to be asked about before it closes. Undefined without a session. */
export async function closeFacts(
  tool: string,
  options: CardOf = {},
): Promise<CloseFacts | undefined> {
  return notBuilt('what runs on a card', tool, options)
}

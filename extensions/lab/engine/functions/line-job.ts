import type { JobEnd, JobKit } from '#packages/contracts'
import { stopLine } from '../play/session/lines.ts'
import { joined } from '../runs/words.ts'
import { lab } from '../state/lab.ts'
import type { CardOf, LineEnd } from '../types/play.ts'
import { codeWords } from './printed.ts'

/** How a line or a file ended, as its background job tells it. */
export function jobEndOf({ code, failed: hasFailed, lines }: LineEnd, summary?: string): JobEnd {
  if (!hasFailed && !code) return { state: 'worked', exit: code, lines }
  const line = summary || joined('It failed', codeWords(code))
  return { state: 'failed', exit: code, lines, error: { line } }
}

/** Stops a job that types on a card. While it waits for the person’s yes, what goes there is another’s. */
export async function stopTyped(kit: JobKit, tool: string, card: CardOf): Promise<void> {
  if (lab().e.asks.hasWaiting(kit.run)) kit.stopRun()
  else await stopLine(tool, card)
}

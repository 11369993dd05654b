import { notBuilt } from '../../not-built.ts'
import type { CardOf, LineAnswer, LineEnd, PlayView } from '../../types/play.ts'

/** Types a line, or several, on a tool’s card; `wait` are the seconds for its end. */
export async function sendLine(
  tool: string,
  line: string,
  options: CardOf & { wait?: number } = {},
): Promise<LineAnswer> {
  return notBuilt('a line on a card', tool, line, options)
}

/** Waits for the end of a line, of the last without `n`; with `exit` for the program’s. */
export async function lineEnded(
  tool: string,
  options: CardOf & { n?: number; exit?: boolean } = {},
): Promise<LineEnd> {
  return notBuilt('the end of a line', tool, options)
}

/** Presses ⌃C. A program that runs once is killed when it goes on. */
export async function stopLine(
  tool: string,
  options: CardOf = {},
): Promise<{ stopped: boolean; view: PlayView }> {
  return notBuilt('⌃C on a card', tool, options)
}

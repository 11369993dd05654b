import { notBuilt } from '../../not-built.ts'
import type { CardOf } from '../../types/play.ts'

/** Types lines of the engine’s own on a database’s card, unseen; gives what each printed. */
export async function sendHiddenLines(
  tool: string,
  lines: string[],
  options: CardOf = {},
): Promise<string[][]> {
  return notBuilt('lines of the engine’s own', tool, lines, options)
}

/** Changes whenever the schema of the card’s database may have; undefined without an open card. */
export function schemaMark(tool: string, options: CardOf = {}): string | undefined {
  return notBuilt('whether a schema changed', tool, options)
}

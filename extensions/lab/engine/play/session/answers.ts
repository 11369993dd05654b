import { notBuilt } from '../../not-built.ts'
import type { AnswerPage } from '../../types/answers.ts'
import type { CardOf } from '../../types/play.ts'

/** A page of the rows that line `n` was answered with. */
export function readAnswer(
  tool: string,
  n: number,
  options: CardOf & { from?: number; count?: number } = {},
): AnswerPage {
  return notBuilt('a page of an answer', tool, n, options)
}

/** Keeps the whole answer of line `n` as a file; `rows` is their number. */
export async function keepAnswer(
  tool: string,
  n: number,
  options: CardOf & { name?: string } = {},
): Promise<{ name: string; path: string; rows: number }> {
  return notBuilt('an answer that is kept', tool, n, options)
}

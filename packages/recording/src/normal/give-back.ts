import { notBuilt } from '../not-built.ts'
import type { FetchAnswer, KeptError, NormaliseOptions } from '../types/index.ts'

/** An answer’s body with this machine’s paths; undefined when none was kept. */
export function bodyBack(
  dir: string,
  answer: FetchAnswer,
  options: NormaliseOptions,
): Uint8Array | undefined {
  return notBuilt('bodyBack', dir, answer, options)
}

/** A program’s output. */
export function wordsBack(
  dir: string,
  output: { text?: string; file?: string },
  options: NormaliseOptions,
): string {
  return notBuilt('wordsBack', dir, output, options)
}

/** An error of the kind that was thrown. */
export function errorBack(error: KeptError, options: NormaliseOptions): Error {
  return notBuilt('errorBack', error, options)
}

/** Whether the kept body is words, in which ids may stand. */
export function isWords(answer: FetchAnswer): boolean {
  return notBuilt('isWords', answer)
}

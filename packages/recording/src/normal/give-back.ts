import { keptBytes } from '../folder/keep.ts'
import type { FetchAnswer, KeptError, NormaliseOptions } from '../types/index.ts'
import { isWordsType, wordsOf } from './content-type.ts'
import { unscrubText } from './scrub.ts'

/** An answer’s body with this machine’s paths; undefined when none was kept. */
export function bodyBack(
  dir: string,
  answer: FetchAnswer,
  options: NormaliseOptions,
): Uint8Array | undefined {
  if (answer.file === undefined) {
    return answer.body === undefined ? undefined : Buffer.from(unscrubText(answer.body, options))
  }
  const bytes = keptBytes(dir, answer.file)
  const words = wordsOf(bytes, typeOf(answer))
  return words === undefined ? bytes : Buffer.from(unscrubText(words, options))
}

/** A program’s output. */
export function wordsBack(
  dir: string,
  output: { text?: string; file?: string },
  options: NormaliseOptions,
): string {
  const { text = '', file } = output
  return unscrubText(file === undefined ? text : keptBytes(dir, file).toString(), options)
}

/** An error of the kind that was thrown. */
export function errorBack(error: KeptError, options: NormaliseOptions): Error {
  const { name, status } = error
  const thrown = errorNamed(name, unscrubText(error.message, options))
  return status === undefined ? thrown : Object.assign(thrown, { status })
}

function errorNamed(name: string, message: string): Error {
  if (name === 'TypeError') return new TypeError(message)
  if (name === 'AbortError' || name === 'TimeoutError') return new DOMException(message, name)
  return Object.assign(new Error(message), { name })
}

/** Whether the kept body is words, in which ids may stand. */
export function isWords(answer: FetchAnswer): boolean {
  return answer.body !== undefined || isWordsType(typeOf(answer))
}

function typeOf({ headers }: FetchAnswer): string {
  return headers?.['content-type'] ?? ''
}

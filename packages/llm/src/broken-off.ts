import { messageOf, TessaryError } from '#packages/contracts'
import type { LibraryModel } from '#packages/models'
import type { ChatAnswer } from './types.ts'

/** An answer whose stream broke off; `said` is what came until then, and what it cost. */
export class BrokenOff extends TessaryError {
  said: ChatAnswer

  constructor(said: ChatAnswer, { line, detail, fix, status }: TessaryError) {
    super(line, { detail, fix, status })
    this.said = said
  }
}

/** A wire puts a refusal in words itself, but not a connection that broke or an odd answer. */
export function failureInWords(error: unknown, { name }: Pick<LibraryModel, 'name'>): TessaryError {
  if (error instanceof TessaryError) return error
  return new TessaryError(`${name}’s answer broke off.`, {
    detail: messageOf(error),
    fix: 'Ask again.',
  })
}

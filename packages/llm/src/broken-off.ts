import { messageOf, TessaryError } from '#packages/contracts'
import type { ChatAnswer } from './types.ts'

/** An answer whose stream broke off; `said` is what came until then, and what it cost. */
export class BrokenOff extends TessaryError {
  said: ChatAnswer

  constructor(said: ChatAnswer, name: string, error: unknown) {
    const told = error instanceof TessaryError ? error : undefined
    super(told?.line ?? `${name}’s answer broke off.`, {
      detail: told ? told.detail : messageOf(error),
      fix: told?.fix ?? 'Ask again.',
      status: told?.status,
    })
    this.said = said
  }
}

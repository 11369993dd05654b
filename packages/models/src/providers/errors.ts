import { TessaryError } from '#packages/contracts'
import type { Offer } from './types.ts'

/** A provider refused a key. Its registry decides what that means for the connection. */
export class Refused extends TessaryError {
  constructor(line: string, fix: string) {
    super(line, { fix, status: 403 })
    this.name = 'Refused'
  }
}

/** A provider took the key, but this device can’t keep it, in the store’s own words. */
export class NotKept extends TessaryError {
  constructor(failure: TessaryError) {
    super(failure.line, failure)
    this.name = 'NotKept'
  }
}

/** Only part of a provider’s list came; the line says why the rest didn’t. */
export class ListedPart extends Error {
  offers: Offer[]

  constructor(line: string, offers: Offer[]) {
    super(line)
    this.name = 'ListedPart'
    this.offers = offers
  }
}

/** The provider’s own error, as it came. */
export interface AnsweredError {
  code?: string | number
  message?: string
  [more: string]: unknown
}

/** The model answered with an error, whole or within a stream. */
export class Answered extends TessaryError {
  error: AnsweredError

  constructor(error: AnsweredError) {
    super('The model stopped with an error.', {
      detail: `${error.code ?? ''} ${error.message ?? ''}`.trim(),
      fix: 'Ask again in a moment.',
    })
    this.error = error
  }
}

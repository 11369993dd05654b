/**
 * Why a request never left: an attachment that the model can’t take, or a bucket that refused it. The
 * message is written for the person; no service said it.
 */
export class Unsent extends Error {
  failure: { via: 'studio'; code: 'unfit' | 'bucket'; message: string }

  constructor(message: string, code: 'unfit' | 'bucket' = 'unfit') {
    super(message)
    this.failure = { via: 'studio', code, message }
  }
}

import { TessaryError } from '#packages/contracts'

/** The person stopped the run: nothing failed. */
export class Stopped extends TessaryError {
  constructor() {
    super('Stopped.', { status: 499 })
  }
}

import { Unsent } from '../rules/unsent.ts'

/** A request that can’t be made this way. The message is for the person. */
export class RequestError extends Unsent {
  override name = 'RequestError'
}

/** A request that can’t be made this way. The message is for the person. */
export class RequestError extends Error {
  override name = 'RequestError'
}

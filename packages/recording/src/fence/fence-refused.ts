/** The flow doesn’t start: an account outside its fence would be reached. */
export class FenceRefused extends Error {
  override name = 'FenceRefused'
}

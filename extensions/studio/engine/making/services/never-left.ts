import { isRecord } from '#packages/contracts'

/**
 * Whether a request failed before a connection stood: then the service never had it, and nothing of it
 * was charged. A connection that broke later may have brought it there.
 */
export function neverLeft(error: unknown): boolean {
  if (!isRecord(error)) return false
  const { syscall, code, cause, errors } = error
  if (syscall === 'connect' || syscall === 'getaddrinfo') return true
  if (code === 'UND_ERR_CONNECT_TIMEOUT') return true
  if (Array.isArray(errors) && errors.length > 0) return errors.every(neverLeft)
  return neverLeft(cause)
}

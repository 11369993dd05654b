import type { FailureRecord } from '#packages/contracts'

/** A result that came and is none. */
export function unreadable(cause: unknown): Error {
  const message = 'The result can’t be read'
  const failure: FailureRecord = { via: 'studio', message }
  return Object.assign(new Error(message, { cause }), { failure })
}

import type { Mask } from '../types/index.ts'

/** What was thrown, its message and its cause’s in demo values. */
export function errorIn(thrown: unknown, mask: Mask): unknown {
  if (typeof thrown !== 'object' || thrown === null) return thrown
  const error = thrown as Record<'name' | 'message' | 'stack' | 'cause', unknown>
  if (typeof error.message !== 'string') return thrown
  const message = mask.swapText(error.message)
  const cause = errorIn(error.cause, mask)
  if (message === error.message && cause === error.cause) return thrown
  try {
    error.message = message
    // It begins with the message.
    if (typeof error.stack === 'string') error.stack = mask.swapText(error.stack)
    if (cause !== error.cause) error.cause = cause
    return thrown
  } catch {
    // A platform’s own error can’t be changed.
    return Object.assign(new Error(message, { cause }), { name: error.name })
  }
}

import { count } from '#packages/contracts'
import type { ClaimView } from '../../engine/types.ts'

/** What would go with a space, and what wouldn’t; undefined when nothing would. */
export function contentWords(claims: readonly Pick<ClaimView, 'app' | 'stays'>[]) {
  const own = claims.filter(({ stays }) => !stays)
  const messages = own.filter(({ app }) => app === 'inbox').length
  const things = own.length - messages
  const shared = claims.length - own.length
  const parts = [
    things > 0 && `${count(things, 'thing')} deleted for good`,
    messages > 0 && `${count(messages, 'message')} out of your Inbox, still where it was sent`,
    shared > 0 && `${count(shared, 'thing')} kept for other spaces`,
  ]
  return own.length > 0 ? `${parts.filter(Boolean).join('; ')}.` : undefined
}

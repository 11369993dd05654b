import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { CommentEntry } from '../../engine/types/views.ts'
import type { Pin } from '../live/messages.ts'

/** The comments of a screen as pins on it; what is settled has none. */
export function pinsOf(comments: readonly CommentEntry[], on: TargetId, lit?: string): Pin[] {
  return comments
    .filter(({ state, target }) => target === on && (state === 'open' || state === 'sent'))
    .map(({ id, n, x, y, at, ex, ey, text, state }) => ({
      id,
      n,
      x,
      y,
      at,
      ex,
      ey,
      text,
      sent: state === 'sent',
      lit: id === lit,
    }))
}

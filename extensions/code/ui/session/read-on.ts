import type { SessionRead } from '../../engine/types.ts'

/** Items that more than fill a screen. */
const END = 100

/**
 * Reads a session on from what is there: only its items that may still have changed, since a whole
 * one may be megabytes. Of one that is new here the end is shown first, where the person reads on.
 * Null when it isn’t there any more.
 */
export async function readSessionOn(
  before: SessionRead | null | undefined,
  read: (from: { after: number } | { last: number }) => Promise<SessionRead | null>,
  showEnd?: (end: SessionRead) => void,
): Promise<SessionRead | null> {
  if (!before && showEnd) {
    const end = await read({ last: END })
    if (!end || end.start === 0) return end
    showEnd(end)
    return read({ after: 0 })
  }
  const next = await read({ after: before?.start === 0 ? before.settled : 0 })
  return next && (joinRead(before, next) ?? (await read({ after: 0 })))
}

/** Undefined when what stood before it isn’t here, or has changed after all. */
export function joinRead(
  before: SessionRead | null | undefined,
  next: SessionRead,
): SessionRead | undefined {
  const earlier = before?.start === 0 ? before.items.slice(0, next.start) : []
  const holds = earlier.length === next.start && next.settled >= next.start
  return holds ? { ...next, start: 0, items: [...earlier, ...next.items] } : undefined
}

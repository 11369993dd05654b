import type { SessionRead } from '../../engine/types.ts'

/**
 * Reads a session on from what is there: only its items that may still have changed, since a whole
 * one may be megabytes. Null when it isn’t there any more.
 */
export async function readSessionOn(
  before: SessionRead | null | undefined,
  read: (after: number) => Promise<SessionRead | null>,
): Promise<SessionRead | null> {
  const after = before?.settled ?? 0
  const next = await read(after)
  return next && (joinRead(before, next) ?? (await read(0)))
}

/** Undefined when what stood before it has changed after all. */
export function joinRead(
  before: SessionRead | null | undefined,
  next: SessionRead,
): SessionRead | undefined {
  const earlier = before?.items.slice(0, next.start) ?? []
  const holds = earlier.length === next.start && next.settled >= next.start
  return holds ? { ...next, start: 0, items: [...earlier, ...next.items] } : undefined
}

import type { LibraryModel, UnreadPart, WireWay } from '#packages/models'
import type { ChargedRun } from './types.ts'

const DETAIL_MOST = 4000

/** Who answered and what it cost go on the caller’s run, unless the caller charges it itself. */
export function noteOnRun(
  run: ChargedRun,
  { conn }: WireWay,
  { id, name, logo }: LibraryModel,
  { charged, unread }: { charged: number | null; unread: UnreadPart[] },
) {
  if (run === 'charged elsewhere') return
  run.provider(conn.name, { id, name, logo })
  if (charged !== null) run.cost(charged)

  const parts = unread.filter((part) => part.where !== 'thinking')
  if (parts.length === 0) return
  const count = parts.length === 1 ? 'a part' : `${parts.length} parts`
  const detail = JSON.stringify(parts).slice(0, DETAIL_MOST)
  run.step(`${conn.name} answered with ${count} the Tessary doesn’t read yet`, { detail }).done()
}

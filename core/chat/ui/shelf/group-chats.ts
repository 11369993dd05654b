import { dateWords } from '#packages/contracts'
import type { ChatSummary } from '../../engine/chats/summaries.ts'

const DAY = 24 * 60 * 60_000

/** Chats under their label, as the Shelf lists them: the pinned, then by day, after a week by month. */
export function groupChats(
  chats: readonly ChatSummary[],
  now: number = Date.now(),
): [label: string, chats: ChatSummary[]][] {
  const pinned = chats.filter((chat) => chat.pinned)
  const others = chats.filter((chat) => !chat.pinned)
  return [
    ...(pinned.length > 0 ? [['Pinned', pinned] as [string, ChatSummary[]]] : []),
    ...Map.groupBy(others, ({ at }) => dayWords(at, now)),
  ]
}

function dayWords(time: number, now: number): string {
  // An hour more or less comes with summer time.
  const days = Math.round((startOfDay(now) - startOfDay(time)) / DAY)
  if (days <= 0) return 'Today'
  if (days === 1) return 'Yesterday'
  if (days < 7) return dateWords(time, { weekday: 'long' })
  const isThisYear = new Date(time).getFullYear() === new Date(now).getFullYear()
  return dateWords(time, { month: 'long', year: isThisYear ? undefined : 'numeric' })
}

function startOfDay(time: number) {
  return new Date(time).setHours(0, 0, 0, 0)
}

import type { GitHubEvent } from '../../client/types.ts'
import { type Detail, GITHUB_DETAIL_PAGE } from '../../conversations/detail.ts'
import type { EventItem } from './event-item.ts'

/**
 * What of one kind happened between the message before an item and the item itself; undefined when
 * that can’t be told.
 */
export function happened(
  event: string,
  { after, at }: EventItem,
  read: Detail | null | undefined,
): GitHubEvent[] | undefined {
  if (!read || after === undefined) return undefined
  const timeOf = ({ created_at: created = '' }: GitHubEvent) => Date.parse(created)
  const later = read.timeline.filter((each) => timeOf(each) > after)
  // The first page is full of what is older: the rest isn’t read.
  if (read.timeline.length >= GITHUB_DETAIL_PAGE && later.length === 0) return undefined
  return later.filter((each) => each.event === event && timeOf(each) <= at)
}

import type { SourceHead, Space } from '#packages/spaces'
import { changed, spaces } from '../bound.ts'
import { row } from './spaces.ts'

/** Whether automations kept something in the space since the person last had it open. */
export function isFresh(
  { made, seen = made }: Pick<Space, 'made' | 'seen'>,
  sources: Pick<SourceHead, 'by' | 'at'>[],
): boolean {
  return sources.some(({ by, at }) => by !== undefined && at > seen)
}

/** The person has the space open; false when there is none, or its folder isn’t there now. */
export function markSeen(space: string): boolean {
  const { e, files } = spaces()
  const spaceRow = row(space)
  if (!spaceRow || files.isAway(space)) return false
  const wasFresh = isFresh(spaceRow, spaces().core.sources.list(space))
  files.spaces.put({ ...spaceRow, seen: e.store.now() })
  // The window marks it at each change that it hears of, which must come to an end.
  if (wasFresh) changed(space)
  return true
}

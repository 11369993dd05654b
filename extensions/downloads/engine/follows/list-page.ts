import { notBuilt } from '../state/not-built.ts'
import type { FollowEntry, FollowRecord } from '../types/follow.ts'
import type { LinkPlace, PageInfo } from '../types/info.ts'

/** What a page lists, and the first object as the downloader gave it. Throws `Refused`. */
export async function listPage(
  where: LinkPlace,
  siteName: string,
  follow?: FollowRecord,
): Promise<{ items: FollowEntry[]; first?: PageInfo }> {
  return notBuilt('listPage', where, siteName, follow)
}

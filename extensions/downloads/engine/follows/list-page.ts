import { messageOf } from '#packages/contracts'
import { ToolMissing } from '../program/errors.ts'
import { tool } from '../program/tool.ts'
import { downloads } from '../state/downloads.ts'
import type { FollowEntry, FollowRecord } from '../types/follow.ts'
import type { LinkPlace, PageInfo } from '../types/info.ts'
import { archiveFile } from './archive.ts'
import { entryOf } from './entry-of.ts'
import { Refused } from './refused.ts'
import { lookWords, NOT_A_LIST } from './words.ts'

/** So many are listed; a playlist’s newest stand last, so it is listed whole. */
const NEWEST = 100
const PLAYLIST_MOST = 5000

const DAY_MS = 24 * 60 * 60_000

/** How many entries a page may list. */
export function mostOf({ playlist }: LinkPlace): number {
  return playlist ? PLAYLIST_MOST : NEWEST
}

/** What a page lists, and the first object as the downloader gave it. Throws `Refused`. */
export async function listPage(
  where: LinkPlace,
  siteName: string,
  follow?: FollowRecord,
): Promise<{ items: FollowEntry[]; first?: PageInfo }> {
  const args = ['--flat-playlist', '--no-warnings', '--playlist-end', String(mostOf(where))]
  if (follow) args.push(...lookArgs(where, follow))
  const pages = await tool()
    .list(where.source, args)
    .catch((error: unknown) => {
      if (error instanceof ToolMissing) throw new Refused({ line: error.line, fix: error.fix })
      const message = messageOf(error)
      throw new Refused(lookWords(message, siteName), message)
    })
  const [first] = pages
  if (!first) return { items: [] }
  if (pages.length === 1 && isOneVideo(first)) throw new Refused(NOT_A_LIST)
  const items = pages.flatMap((page) => entryOf(page) ?? [])
  return { items: follow?.last === 0 ? items.filter(isSince(follow.since)) : items, first }
}

function lookArgs({ channel }: LinkPlace, follow: FollowRecord) {
  const { last, since, checked } = follow
  // What couldn’t be saved is to be tried again, and may stand behind what was.
  const mayStopEarly = channel && checked && !checked.problem
  const day = new Date(since).toISOString().slice(0, 10).replaceAll('-', '')
  return [
    ...['--download-archive', downloads().files.path(archiveFile(follow))],
    ...(mayStopEarly ? ['--break-on-existing'] : []),
    ...(last === 0 ? ['--dateafter', day] : []),
  ]
}

/**
 * The downloader’s own filter lets through what it lists without reading it. Many sites tell the day
 * alone, in whatever time zone.
 */
function isSince(since: number) {
  return ({ posted }: FollowEntry) => posted === undefined || posted >= since - DAY_MS
}

function isOneVideo({ playlist_index, playlist_id, _type }: PageInfo) {
  return !playlist_index && !playlist_id && _type !== 'url' && _type !== 'url_transparent'
}

import { isRecord, parseJson, present } from '#packages/contracts'
import { plainTitle, postedOf } from '../reading/found.ts'
import type { FollowEntry } from '../types/follow.ts'
import type { PageInfo } from '../types/info.ts'

/** One of what a page lists; nothing for what has no link. */
export function entryOf(info: PageInfo): FollowEntry | undefined {
  const link = info.url ?? info.webpage_url
  const id = info.id ?? (link && (episodeIn(link) ?? link))
  if (!link || !id) return undefined
  const site = (info.ie_key ?? info.extractor_key ?? 'generic').toLowerCase()
  return present({
    key: `${site} ${id}`.replace(/\s+/g, ' '),
    link,
    title: plainTitle(info.title) || plainTitle(info.fulltitle) || 'Untitled',
    seconds: Math.round(info.duration ?? 0) || undefined,
    bytes: info.filesize || info.filesize_approx || undefined,
    posted: postedOf(info),
  })
}

/**
 * The own id of a podcast’s episode, which the downloader hands on in the link alone. The link itself
 * may be another at each look, and all that was passed over would be new.
 */
function episodeIn(link: string): string | undefined {
  const [, mark] = /#__youtubedl_smuggle=(.+)$/.exec(link) ?? []
  const hints = mark && parseJson(decodeURIComponent(mark.replaceAll('+', ' ')))
  return isRecord(hints) && typeof hints.force_videoid === 'string' && hints.force_videoid
    ? hints.force_videoid
    : undefined
}

import { messageOf, present, TessaryError } from '#packages/contracts'
import { withoutKeys } from '../program/without-keys.ts'
import { siteOfLink } from '../reading/site.ts'
import { downloads } from '../state/downloads.ts'
import type { FollowEntry, FollowRead } from '../types/follow.ts'
import type { LinkPlace } from '../types/info.ts'
import { followOf } from './follow-at.ts'
import { listPage, mostOf } from './list-page.ts'
import { pageOf, titleOf } from './page-of.ts'
import { Refused } from './refused.ts'
import { dialogWords, EMPTY } from './words.ts'

/** As many as may be saved at once when the page is followed. */
const LAST_MOST = 50

const FEED = /(\.(rss|xml|atom)|\/(feed|rss|podcast))\/?$/i

/** What a page has on it, for the dialog that follows it. Never throws. */
export async function readFollow(text: string): Promise<FollowRead> {
  const typed = text.trim()
  const site = siteOfLink(typed)
  try {
    const page = await pageOf(typed)
    const { link, where, siteName } = page
    const { items, first } = await listPage(where, siteName)
    if (items.length === 0) return { state: 'refused', link: typed, ...site, ...EMPTY }
    const newest = where.playlist ? items.slice(-LAST_MOST).reverse() : items.slice(0, LAST_MOST)
    const bytes = items.reduce((sum, item) => sum + (item.bytes ?? 0), 0)
    return present({
      state: 'list',
      link,
      title: titleOf(first, page),
      site: page.site,
      siteName,
      kind: pageKind(where, link),
      count: items.length,
      last: newest.map(({ title }) => title),
      more: items.length >= mostOf(where) || undefined,
      newest: items.slice(0, 3).map(factsOf),
      bytes: bytes || undefined,
      following: followOf(where.source)?.id,
    })
  } catch (error) {
    const detail = error instanceof Refused ? error.detail : messageOf(error)
    if (detail !== undefined) {
      const page = withoutKeys(typed)
      downloads().e.log(`downloads: reading ${page} to follow failed`, withoutKeys(detail))
    }
    return { state: 'refused', link: typed, ...site, ...refusalWords(error, site.siteName) }
  }
}

function pageKind({ channel, playlist }: LinkPlace, link: string) {
  if (channel) return 'channel'
  if (playlist) return 'playlist'
  return FEED.test(URL.parse(link)?.pathname ?? '') ? 'feed' : 'page'
}

function factsOf({ title, seconds, bytes, posted }: FollowEntry) {
  return present({ title, seconds, bytes, posted })
}

function refusalWords(error: unknown, siteName: string) {
  if (error instanceof TessaryError) return { line: error.line, fix: error.fix ?? '' }
  if (error instanceof Refused && error.detail === undefined) return error.say
  return dialogWords(error instanceof Refused ? (error.detail ?? '') : messageOf(error), siteName)
}

import type { Caller } from '#packages/contracts'
import { linkOf, listOf } from '../reading/link.ts'
import { siteOfLink } from '../reading/site.ts'
import type { LinkPlace, PageInfo, Site } from '../types/info.ts'

export interface FollowPage extends Site {
  link: string
  where: LinkPlace
}

/** The page that a link would follow. Throws for what is no link, and what the caller may not follow. */
export async function pageOf(text: string, caller?: Caller): Promise<FollowPage> {
  const link = await linkOf(text, caller)
  return { link, where: listOf(link), ...siteOfLink(link) }
}

/** What sites write behind the name of a channel or list. */
const ADDED = [
  /\s-\s+(videos|shorts|live|streams|podcasts|releases)$/i,
  /\s-\s+(uploads|all videos).*$/i,
  /\s\((all|tracks|reposts)\)$/i,
]

/** A page’s title, by the first that it lists. */
export function titleOf(
  first: PageInfo | undefined,
  { where, siteName }: Pick<FollowPage, 'where' | 'siteName'>,
): string {
  const { playlist_title, playlist, playlist_uploader, playlist_channel } = first ?? {}
  const [list, owner] = [
    [playlist_title, playlist],
    [playlist_uploader, playlist_channel],
  ]
  const titles = where.playlist ? [...list, ...owner] : [...owner, ...list]
  const clean = (title: string | null | undefined) =>
    ADDED.reduce((text, added) => text.replace(added, ''), title ?? '').trim()
  return titles.map(clean).find(Boolean) ?? siteName
}

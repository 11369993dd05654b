import { present } from '#packages/contracts'
import { LISTED } from '../listing/rows-of.ts'
import { lookOf } from '../records/look-of.ts'
import { hasPicture } from '../saving/record-picture.ts'
import { downloads } from '../state/downloads.ts'
import type { FollowRecord, FollowShown } from '../types/follow.ts'
import { isLooking } from './look.ts'

/** Finds the downloads of the follow whose id is bound to it, by an index of their own. */
export const SAVED_BY =
  "json_extract(json, '$.from.follow') is not null and json_extract(json, '$.from.follow') = ?"

/** The newest first. */
export function followsShown(): FollowShown[] {
  return downloads()
    .follows.find()
    .sort((a, b) => b.made - a.made)
    .map(shownFollow)
}

function shownFollow(follow: FollowRecord): FollowShown {
  const { id, as, quality, checked, source } = follow
  const { rows } = downloads()
  const [saved] = rows.sql<{ items: number; bytes: number | null }>(
    `select count(*) as items, sum(json_extract(json, '$.bytes')) as bytes from @t
     where ${SAVED_BY} and state = 'done'`,
    id,
  )
  const [newest] = rows.find(`${SAVED_BY} and state = 'done' and ${LISTED}`, [id], 'at desc', 1)
  return present({
    id,
    title: follow.title,
    link: source,
    site: follow.site,
    siteName: follow.siteName,
    keep: as === 'sound' ? as : (quality ?? as),
    every: follow.every,
    paused: follow.paused,
    checking: isLooking(id) || undefined,
    last: checked && present({ ...checked, problem: checked.problem?.line }),
    news: follow.news?.count || undefined,
    items: saved?.items ?? 0,
    bytes: saved?.bytes ?? 0,
    picture: newest && hasPicture(newest) ? `/downloads/${newest.id}/picture` : undefined,
    look: lookOf(source),
  })
}

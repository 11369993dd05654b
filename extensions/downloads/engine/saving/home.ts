import { followsShown } from '../follows/follows-shown.ts'
import { downloads } from '../state/downloads.ts'
import type { DownloadRecord } from '../types/record.ts'
import type { DownloadsHome } from '../types/view.ts'
import { LISTED } from './rows-of.ts'
import { shown } from './shown.ts'

const MOST_SAVED = 200

const SAVED = `state = 'done' and ${LISTED}`

/** All that the screen shows. The window asks at each progress, so only what is shown is read. */
export function home(): DownloadsHome {
  const { e, rows } = downloads()
  const going = rows.find(`state = 'downloading' and ${LISTED}`, [], 'at, rowid', -1)
  const saved = rows.find(SAVED, [], 'at desc', MOST_SAVED)
  return {
    now: e.store.now(),
    downloads: [...going, ...saved].map(shown),
    counts: countsWith(going.length),
    follows: followsShown(),
  }
}

function countsWith(downloading: number): DownloadsHome['counts'] {
  const counts = { saved: 0, downloading, video: 0, sound: 0, picture: 0, tweet: 0 }
  const sites = new Map<string, { count: number; at: number }>()
  for (const { site, kind, n, at } of groups()) {
    counts.saved += n
    if (kind in counts) counts[kind as 'video'] += n
    const before = sites.get(site)
    sites.set(site, { count: (before?.count ?? 0) + n, at: Math.max(before?.at ?? 0, Number(at)) })
  }
  const bySize = [...sites].sort(([, a], [, b]) => b.count - a.count || b.at - a.at)
  return {
    ...counts,
    sites: bySize.map(([site, { count }]) => ({ site, name: nameOf(site), count })),
  }
}

function groups() {
  return downloads().rows.sql<{
    site: string
    kind: DownloadRecord['kind']
    n: number
    at: string
  }>(`select site, kind, count(*) as n, max(at) as at from @t where ${SAVED} group by site, kind`)
}

/** As its newest download has it. */
function nameOf(site: string) {
  const [newest] = downloads().rows.find(`${SAVED} and site = ?`, [site], 'at desc', 1)
  return newest?.siteName ?? site
}

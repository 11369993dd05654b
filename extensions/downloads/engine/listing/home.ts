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
  // As one transaction: to SQLite each of some hundred reads on its own costs more than the read.
  const answer: { home?: DownloadsHome } = {}
  downloads().rows.batch(() => {
    answer.home = readHome()
  })
  return answer.home as DownloadsHome
}

function readHome(): DownloadsHome {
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
  const sites = new Map<string, { count: number; newest: Group }>()
  for (const group of groups()) {
    const { site, kind, n } = group
    counts.saved += n
    if (kind in counts) counts[kind as 'video'] += n
    const { count = 0, newest = group } = sites.get(site) ?? {}
    sites.set(site, { count: count + n, newest: newest.at > group.at ? newest : group })
  }
  const all = [...sites].sort(([, a], [, b]) => {
    return b.count - a.count || Number(b.newest.at) - Number(a.newest.at)
  })
  return {
    ...counts,
    sites: all.map(([site, { count, newest }]) => ({ site, name: siteNameIn(newest), count })),
  }
}

/** Saved downloads of one kind from one site. */
interface Group {
  site: string
  kind: DownloadRecord['kind']
  n: number
  /** The newest’s time, as its column has it. */
  at: string
}

function groups() {
  return downloads().rows.sql<Group>(
    `select site, kind, count(*) as n, max(at) as at from @t where ${SAVED} group by site, kind`,
  )
}

/** The site’s name, as its newest download has it. */
function siteNameIn({ site, kind, at }: Group) {
  const values = [site, kind, at]
  const [newest] = downloads().rows.find(`${SAVED} and site = ? and kind = ? and at = ?`, values)
  return newest?.siteName ?? site
}

import { pagingBack } from '../looks/look-rows.ts'
import { serviceName } from '../shared.ts'
import type { PagingLine } from '../types.ts'

const DAY_MS = 24 * 60 * 60_000

/** How far the accounts are whose history is still being read. */
export function pagingOf(): PagingLine[] {
  return pagingBack().flatMap(({ service, account = serviceName(service), back }) => {
    if (!back) return []
    const { read, started, since } = back
    const days = Math.max(1, Math.round((started - since) / DAY_MS))
    const about = back.about === null ? null : Math.max(read, back.about)
    const ofAll = about === null ? 'so far' : `of about ${withCommas(about)}`
    const line = `${account}: reading ${days} days: ${withCommas(read)} ${ofAll}`
    return [{ account, days, read, about, line }]
  })
}

function withCommas(count: number) {
  return count.toLocaleString('en-US')
}

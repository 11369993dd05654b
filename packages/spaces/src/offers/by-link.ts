import { RE2JS } from 're2js'
import type { FoundOffer } from '../types.ts'

/**
 * The offer whose pattern says most of a link, by how many of its groups matched; the first of
 * equals. With the address that is kept of the link.
 */
export function byLink(
  offers: FoundOffer[],
  typed: string,
): (FoundOffer & { address: string }) | undefined {
  const link = typed.trim()
  let best: { candidate: FoundOffer; groups: (string | undefined)[]; count: number } | undefined
  for (const candidate of offers) {
    const { link: pattern, soon } = candidate.offer
    const groups = pattern && !soon ? groupsOf(candidate.by.where, pattern, link) : undefined
    const count = groups?.filter((group) => group !== undefined).length ?? 0
    if (groups && count > (best?.count ?? 0)) best = { candidate, groups, count }
  }
  if (!best) return undefined

  const { candidate, groups } = best
  const address = candidate.offer.linkAddress?.replace(
    /\{(\d+)\}/g,
    (_, at) => groups[Number(at)] ?? '',
  )
  return { ...candidate, address: address ?? link }
}

/** The whole match and its groups; undefined when the pattern doesn’t match, or can’t be read. */
function groupsOf(
  where: FoundOffer['by']['where'],
  pattern: string,
  link: string,
): (string | undefined)[] | undefined {
  try {
    // Extensions that the person installed bring patterns of their own, and JavaScript’s could
    // backtrack without end on the one event loop.
    if (where !== 'app') return new RegExp(pattern, 'i').exec(link) ?? undefined
    const match = RE2JS.compile(pattern, RE2JS.CASE_INSENSITIVE).matcher(link)
    if (!match.find()) return undefined
    const groups = Array.from({ length: match.groupCount() + 1 }, (_, at) => match.group(at))
    return groups.map((group) => group ?? undefined)
  } catch {
    return undefined
  }
}

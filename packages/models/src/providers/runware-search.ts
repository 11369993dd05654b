import { messageOf } from '#packages/contracts'
import type { FetchLike } from '#packages/store'
import { runwareRequest } from './runware-api.ts'
import { makerOfAir } from './runware-offers.ts'
import type { Offer } from './types.ts'

const PAGES = 5
const PAGE = 100
const PAGE_MS = 30_000

/** A model as the search gives it. */
interface Found {
  air?: string
  id?: string
  name?: string
  version?: string
  category?: string
  type?: string
  architecture?: string
  downloadCount?: unknown
}

interface Page {
  results: Found[]
  total?: number
}

/**
 * The first few hundred models that the service finds, without those in `known`. A page that
 * fails only leaves its models out: `missing` then says why.
 */
export async function searchRunware(
  key: string,
  known: Iterable<string>,
  fetch: FetchLike,
): Promise<{ offers: Offer[]; missing?: string }> {
  const offeredIds = new Set(known)
  const offersIn = ({ results }: Page) =>
    results.flatMap((found) => {
      const id = found.air || found.id
      if (!id || offeredIds.has(id)) return []
      offeredIds.add(id)
      return runwareOffer(id, found)
    })

  let first: Page
  try {
    first = await pageAt(0, key, fetch)
  } catch (error) {
    return { offers: [], missing: messageOf(error) }
  }
  const offers = offersIn(first)
  const { total } = first
  const size = first.results.length
  if (size === 0 || (total === undefined ? size < PAGE : size >= total)) return { offers }

  const offsets = Array.from({ length: PAGES - 1 }, (_, page) => (page + 1) * size)
  const further = offsets.filter((offset) => total === undefined || offset < total)
  const pages = await Promise.allSettled(further.map((offset) => pageAt(offset, key, fetch)))
  for (const page of pages) {
    if (page.status === 'fulfilled') offers.push(...offersIn(page.value))
  }
  const failed = pages.find((page) => page.status === 'rejected')
  return { offers, ...(failed && { missing: messageOf(failed.reason) }) }
}

async function pageAt(offset: number, key: string, fetch: FetchLike): Promise<Page> {
  const task = { taskType: 'modelSearch', limit: PAGE, offset }
  const signal = AbortSignal.timeout(PAGE_MS)
  const [answer] = await runwareRequest(key, [task], { fetch, signal })
  const { results, totalResults } = answer ?? {}
  return {
    results: Array.isArray(results) ? results.map((found) => found ?? {}) : [],
    ...(typeof totalResults === 'number' && { total: totalResults }),
  }
}

function runwareOffer(id: string, found: Found): Offer {
  const { name = id, version, category, type, architecture, downloadCount } = found
  const video = /video/i.test(`${category} ${type} ${architecture}`)
  return {
    id,
    name: version ? `${name} ${version}` : name,
    section: video ? 'video' : 'image',
    ...makerOfAir(id),
    takes: ['words'],
    makes: [video ? 'video' : 'pictures'],
    price: null,
    ...(typeof downloadCount === 'number' && { downloads: downloadCount }),
  }
}

import type { FetchLike } from '#packages/store'
import type { UnitPrice } from '../facts/types.ts'
import { runwarePage } from './runware-page.ts'
import { RUNWARE_VIDEOS, type RunwareVideo } from './runware-videos.ts'

const WAIT_MS = 5000

/** What the video models cost now, in their table’s order; undefined where their page doesn’t tell. */
export function livePrices(fetch: FetchLike): Promise<(UnitPrice | undefined)[]> {
  return Promise.all(RUNWARE_VIDEOS.map((video) => livePrice(video, fetch).catch(() => undefined)))
}

async function livePrice(
  { slug, rate }: RunwareVideo,
  fetch: FetchLike,
): Promise<UnitPrice | undefined> {
  const page = await runwarePage(slug, { fetch, signal: AbortSignal.timeout(WAIT_MS) })
  if (page?.status !== 'live') return undefined
  const rates = page.rates.flatMap(({ label = '', unit, amount }) =>
    unit === 'durationSecond' && typeof amount === 'number' ? [{ label, usd: amount }] : [],
  )
  const own = rates.find(({ label }) => label === rate)
  if (!own) return undefined
  const several = new Set(rates.map(({ usd }) => usd)).size > 1
  return { usd: own.usd, per: 'second', ...(several && { from: true }) }
}

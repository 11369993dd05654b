import { fewAtOnce, messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { mockMode } from '#packages/models'
import { Clock } from '#packages/store'
import { changed, studio } from '../../state/studio.ts'
import { onRunware, REGISTRY } from '../models/registry.ts'
import { saveOpenRouterVideos } from '../requests/definitions.ts'
import { videoModels } from '../services/listings.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PriceView } from '../types/prices.ts'
import { refreshModel } from './listed/refresh-model.ts'
import { pricesFor } from './price-view.ts'

const HOUR = 60 * 60_000
const DAY = 24 * HOUR
/** The engine has its hands full as it starts. */
const FIRST_MS = 5000
/** Without any price nothing can be made: a connection is waited for. */
const RETRY_MS = 5 * 60_000
const AT_ONCE = 4
const WORK = 'studio: reading prices'

interface Refreshed {
  /** How many models were read. */
  ok: number
  failed: string[]
}

const underWay = perEngine((): { refresh?: Promise<Refreshed> } => ({}))

/** Reads the models’ prices now. Callers share one read. */
export function refreshPrices(entries = pricedEntries()): Promise<Refreshed> {
  const state = underWay()
  state.refresh ??= refreshAll(entries).finally(() => {
    state.refresh = undefined
  })
  return state.refresh
}

async function refreshAll(entries: readonly ModelEntry[]): Promise<Refreshed> {
  const { e, closed } = studio()
  const failed: string[] = []
  const videos = await readVideos().catch((error: unknown) => {
    failed.push(`videos: ${messageOf(error)}`)
    return undefined
  })

  const few = fewAtOnce(AT_ONCE)
  const failures = await Promise.all(
    entries.map((entry) =>
      few(async () => {
        if (closed.aborted) return undefined
        return refreshModel(entry, videos).catch(
          (error: unknown) => `${entry.id}: ${messageOf(error)}`,
        )
      }),
    ),
  )
  if (closed.aborted) return { ok: 0, failed }

  failed.push(...failures.filter((failure) => failure !== undefined))
  const ok = failures.filter((failure) => failure === undefined).length
  if (failed.length > 0) {
    const first = failed.slice(0, 3).join('; ')
    e.log(`studio prices: ${ok} refreshed, ${failed.length} failed: ${first}`)
  }
  if (ok > 0) changed('make')
  return { ok, failed }
}

async function readVideos(): Promise<unknown[]> {
  const videos = await videoModels()
  // It can’t be that all of them are gone.
  if (videos.length === 0) throw new Error('the list is empty')
  await saveOpenRouterVideos(videos).catch((error: unknown) => {
    studio().e.log('studio: the list of video models couldn’t be kept', error)
  })
  return videos
}

/** Reads each model’s prices once a day, and at the start when they are old. Nobody waits for it. */
export const startPriceRefresh: () => void = perEngine((e) => {
  e.after(FIRST_MS, WORK, () => (areOld() ? refreshUntilRead() : undefined))
  // What couldn’t be read can’t be made with: it isn’t left so for a day.
  e.every(HOUR, WORK, async () => {
    const due = pricedEntries().filter(isDue)
    if (due.length > 0 && !mockMode()) await refreshPrices(due)
  })
})

async function refreshUntilRead() {
  // The mock asks no service for anything.
  if (mockMode()) return
  await refreshPrices()
  const { e, closed } = studio()
  if (closed.aborted || pricedEntries().some((entry) => pricesFor(entry).fetchedAt)) return
  e.after(RETRY_MS, WORK, refreshUntilRead)
}

/** Whether its prices on one of its services are a day old, were never read or can’t be used. */
function isDue(entry: ModelEntry): boolean {
  const due = Clock.now() - DAY
  return viewsOf(entry).some(
    ({ fetchedAt, problem }) => problem !== null || (fetchedAt ?? 0) <= due,
  )
}

/** Whether one was never read or can’t be used, or the last read was half a day ago. */
function areOld(): boolean {
  const views = pricedEntries().flatMap(viewsOf)
  const last = Math.max(...views.map(({ fetchedAt }) => fetchedAt ?? 0))
  return (
    last < Clock.now() - DAY / 2 ||
    views.some(({ source, problem }) => source === 'researched' || problem !== null)
  )
}

function viewsOf(entry: ModelEntry): PriceView[] {
  const form = onRunware(entry)
  return [entry, ...(form ? [form] : [])].map((each) => pricesFor(each))
}

/** Those that cost something by the run. */
function pricedEntries(): ModelEntry[] {
  return REGISTRY.filter(({ via }) => via !== 'apple' && via !== 'elevenlabs')
}

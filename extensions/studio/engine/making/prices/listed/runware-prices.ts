import { type RunwareRate, runwarePage } from '#packages/models'
import { studio } from '../../../state/studio.ts'
import { saveRunwareSchema } from '../../requests/definitions.ts'
import type { ModelEntry } from '../../types/model.ts'
import { isNews, listedUsd, PriceProblem, type Prices } from './price-problem.ts'

const READ_MS = 15_000

/** The prices on a model’s page, which also tells how it is asked. */
export async function runwareUsd(entry: ModelEntry): Promise<Prices> {
  const { e, closed } = studio()
  const slug = entry.runware?.slug ?? ''
  const signal = AbortSignal.any([closed, AbortSignal.timeout(READ_MS)])
  const page = await runwarePage(slug, { fetch: e.fetch, signal })
  if (!page) throw new PriceProblem('Runware no longer lists this model')
  try {
    await saveRunwareSchema(slug, page.schema)
  } catch (error) {
    e.log(`studio: how ${entry.name} is asked on Runware couldn’t be kept`, error)
  }
  const { status, rates } = page
  if (status !== 'live') throw new PriceProblem(`Runware marks this model "${status}"`)
  if (rates.length === 0) {
    throw new PriceProblem("Runware's price list has no rates for this model")
  }
  return Object.fromEntries(rates.map((rate) => rateUsd(entry, rate, rates.length === 1)))
}

function rateUsd(
  entry: ModelEntry,
  rate: RunwareRate,
  isOnly: boolean,
): [key: string, usd: number] {
  const { unit, basis, amount } = rate
  const label = rate.label || (isOnly ? '' : unit && `unit.${unit}`)
  if (label === undefined) throw new PriceProblem('A Runware rate has no label')
  const isUsual = label === '' && entry.knownSkus?.length === 0
  if (!isUsual && isNews(entry, label)) {
    throw new PriceProblem(`Runware added a price "${label}" that hasn't been researched`)
  }
  if (basis) {
    throw new PriceProblem(
      `Runware prices "${label}" by ${String(basis)}, which can't be estimated exactly`,
    )
  }
  const usd = listedUsd(amount)
  if (usd === undefined) throw new PriceProblem(`Couldn't read Runware's price "${label}"`)
  return [`rw.${label}`, usd]
}

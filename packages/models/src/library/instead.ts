import type { Ledger } from '../ledger/types.ts'
import type { Providers } from '../providers/types.ts'
import type { Reading } from './reading.ts'
import type { LibraryModel } from './types.ts'

/** How far apart prices count that can’t be compared. */
const FAR = 99

/** The model to use in place of another: the one used most this month, else the nearest price. */
export function instead(
  model: LibraryModel,
  reading: Reading,
  ledger: Pick<Ledger, 'byModel'>,
): LibraryModel | undefined {
  const able = reading
    .all(model.section)
    .filter(({ id, runs }) => id !== model.id && runs.some((run) => run.tier !== 'subscription'))
  const alike = able.filter((other) => doesTheJob(other, model))
  const used = new Map<string, number>()
  for (const [id, use] of ledger.byModel()) {
    // Chat’s runs name their model with its connection.
    const row = reading.get(id)?.id ?? id
    used.set(row, (used.get(row) ?? 0) + use.runs)
  }
  const runs = ({ id }: LibraryModel) => used.get(id) ?? 0
  return (alike.length > 0 ? alike : able).sort(
    (a, b) => runs(b) - runs(a) || priceDistance(a, model) - priceDistance(b, model),
  )[0]
}

function doesTheJob(other: LibraryModel, model: LibraryModel) {
  return (
    other.makes.join() === model.makes.join() &&
    model.takes.every((medium) => other.takes.includes(medium))
  )
}

/** By ratio: twice the price is as far as half of it. */
export function priceDistance(
  { price: one }: Pick<LibraryModel, 'price'>,
  { price: other }: Pick<LibraryModel, 'price'>,
): number {
  if (!one || !other || one.per !== other.per || one.usd <= 0 || other.usd <= 0) return FAR
  return Math.abs(Math.log(one.usd / other.usd))
}

/** What would run a model that nothing runs, in words. */
export function fixOf(
  { gone, could }: LibraryModel,
  reading: Reading,
  providers: Pick<Providers, 'def'>,
): string | undefined {
  if (!gone || !could) return undefined
  const ready = could.find(reading.connected)
  if (!ready) return `Connect ${could.map(reading.nameOf).join(' or ')}`
  const pulls = providers.def(reading.kindOf(ready))?.way === 'pull'
  return `${pulls ? 'Pull it with' : 'Add it from'} ${reading.nameOf(ready)}`
}

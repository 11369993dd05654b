import { UPLOADS_MISSING, uploadsReady } from '../media/uploads.ts'
import { useOf } from '../models/entry-facts.ts'
import { warningsFor } from '../prices/warnings.ts'
import { taskOf } from '../rules/grid.ts'
import type { ComposerRow } from '../types/catalogue.ts'
import type { TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PriceView, RunEstimate } from '../types/prices.ts'
import { chargeWords, lastCheck } from './price-status.ts'
import { usualPrice } from './usual-price.ts'

/** One model on one part, with the price of its usual run. */
export function composerRow(entry: ModelEntry, task: TaskId): ComposerRow {
  const { view, price, label } = usualPrice(entry, task)
  const { cost, bound } = price
  const { role = '', default: pick = false } = useOf(entry, task) ?? {}
  const warnings = warningsFor(entry, task, view)
  return {
    id: entry.id,
    task,
    role,
    pick,
    headline: { cost, label, bound },
    ...trustOf(entry, task, price, view),
    warnings:
      sendsClips(entry, task) && !uploadsReady() ? [...warnings, UPLOADS_MISSING] : warnings,
  }
}

/** Prices that may have changed since the entry was written count as unknown here. */
function trustOf(
  entry: ModelEntry,
  task: TaskId,
  { cost, unknown }: RunEstimate,
  { problem }: PriceView,
): Pick<ComposerRow, 'status' | 'statusNote'> {
  if (cost === null || (problem && unknown)) {
    const statusNote = unknown ?? problem ?? 'Its price can’t be worked out'
    return { status: 'price-unknown', statusNote }
  }
  const check = lastCheck(entry, task)
  return {
    status: check?.status ?? 'researched',
    statusNote: check?.status === 'price-mismatch' ? `Priced at ${chargeWords(check)}` : null,
  }
}

function sendsClips({ route, video }: ModelEntry, task: TaskId): boolean {
  return route === 'video' && (video?.tool === true || taskOf(task).needs === 'video')
}

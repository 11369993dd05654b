import { useOf } from '../models/entry-facts.ts'
import type { TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PriceView } from '../types/prices.ts'

/** What to know before a model is asked, a sentence each. */
export function warningsFor(entry: ModelEntry, task: TaskId, { uptime }: PriceView): string[] {
  const warnings = [...entry.warnings, ...(useOf(entry, task)?.warnings ?? [])]
  if (uptime !== null && uptime < 80) {
    warnings.push(`OpenRouter shows ${Math.round(uptime)}% uptime over the last day`)
  }
  return warnings
}

import type { LabCard } from '#packages/contracts'

/** Rows of a chart, and of any other card. */
const CHART_ROWS = 12
const ROWS = 4
const ITEMS = 8
const SAMPLE = 3
const METRICS = 400

/** As much of a card as a small picture of it shows. */
export function shortCard(card: LabCard): LabCard {
  const short: Record<string, unknown> = { ...card }
  function cut(field: string, cutList: (list: unknown[]) => unknown[] | undefined) {
    const list = short[field]
    if (Array.isArray(list)) short[field] = cutList(list)
  }
  cut('rows', (rows) => rows.slice(0, card.kind === 'chart' ? CHART_ROWS : ROWS))
  cut('items', (items) => items.slice(0, ITEMS))
  cut('sample', (sample) => sample.slice(0, SAMPLE))
  cut('metrics', (metrics) => metrics.slice(-METRICS))
  if (Array.isArray(short.out)) delete short.out
  return short as LabCard
}

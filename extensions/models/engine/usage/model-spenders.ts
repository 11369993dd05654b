import { roundUsd } from '#packages/contracts'
import { runParts } from '#packages/models'
import { models } from '../bound.ts'
import type { ModelSpender, MonthUse } from '../types.ts'

/** What the month cost by model. A month that is made up for the screens has none. */
export function spendersOf(byModel: MonthUse['byModel'] = new Map()): ModelSpender[] {
  const { library } = models().core
  return [...byModel]
    .map(([id, { usd, runs, plan }]) => {
      const { name = runParts(id)?.model ?? id, logo = 'generic' } = library.get(id) ?? {}
      return { id, name, logo, usd: roundUsd(usd), runs, plan }
    })
    .sort((a, b) => b.usd - a.usd || b.runs - a.runs)
}

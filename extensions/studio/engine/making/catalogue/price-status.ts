import { usd } from '#packages/contracts'
import { studio } from '../../state/studio.ts'
import { taskFor } from '../models/task-for.ts'
import { modesFor } from '../rules/modes.ts'
import { sectionDef, sectionModes } from '../rules/sections.ts'
import type { PriceStatus } from '../types/catalogue.ts'
import type { MakingPart, TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PriceCheck } from '../types/records.ts'
import { usualPrice } from './usual-price.ts'

/** How far a model’s price can be trusted. */
export function statusOf(
  entry: ModelEntry,
  task: TaskId,
): { status: PriceStatus; note: string | null } {
  const { price, view } = usualPrice(entry, task)
  if (price.cost === null) {
    const note = price.unknown ?? view.problem ?? 'Its price can’t be worked out.'
    return { status: 'price-unknown', note }
  }
  const check = lastCheck(entry, task)
  return {
    status: check?.status ?? 'researched',
    note: check?.status === 'price-mismatch' ? `Estimated ${chargeWords(check)}` : null,
  }
}

export function lastCheck({ id }: ModelEntry, task: TaskId): PriceCheck | null {
  return studio().checks.get(`${id} ${task}`)
}

/** "$0.40, charged $0.52": what a charge was compared with. */
export function chargeWords({ estimate, cost }: PriceCheck): string {
  return `${usd(estimate)}, charged ${usd(cost)}`
}

/** What it takes for a part of the video maker, in words. */
export function modesOf(part: MakingPart, entry: ModelEntry): string[] {
  const { video, tasks } = entry
  const section = part.section && sectionDef(part.section)
  const task = taskFor(part, entry)
  if (!section || !video || !task) return []
  const { modes } = video
  const ofSection = sectionModes(section, { tasks: tasks.map((use) => use.task), modes })
  return (ofSection.length > 0 ? ofSection : modesFor(modes, task)).map(({ label }) => label)
}

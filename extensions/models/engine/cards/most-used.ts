import { type LibraryModel, SECTIONS } from '#packages/models'
import type { MonthUse } from '../types.ts'

/** The model of each section that ran most this month, by library id. */
export function mostUsed(models: readonly LibraryModel[], { byModel }: MonthUse): string[] {
  const runs = ({ id }: LibraryModel) => byModel.get(id)?.runs ?? 0
  const used = models.filter((model) => runs(model) > 0).sort((a, b) => runs(b) - runs(a))
  return SECTIONS.flatMap((section) => used.find((model) => model.section === section)?.id ?? [])
}

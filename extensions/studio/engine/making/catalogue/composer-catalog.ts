import { offered } from '../models/offered.ts'
import { PARTS } from '../rules/parts.ts'
import { rankFor } from '../send/rank-for.ts'
import type { ComposerCatalog } from '../types/catalogue.ts'
import { composerModel } from './composer-model.ts'
import { composerRow } from './composer-row.ts'

/** The models of every part, with the price of a usual run. */
export function composerCatalog(): ComposerCatalog {
  const entries = offered()
  const catalog: ComposerCatalog = { models: {}, parts: {} }
  for (const part of PARTS.filter(({ hidden }) => !hidden)) {
    const ranked = rankFor(part, entries)
    for (const { model } of ranked) catalog.models[model.id] ??= composerModel(model)
    catalog.parts[part.id] = ranked.map(({ model, task }) => composerRow(model, task))
  }
  return catalog
}

import { defineStorage, rows } from '#packages/store'
import { rebuild } from '../engine/models/rebuild.ts'
import { thingOf } from '../engine/models/thing-of.ts'
import type { ThreedModel } from '../engine/types/model.ts'

const MOST_THINGS = 100_000

export const storage = defineStorage({
  id: 'threed',
  kind: 'extension',
  work: ['3D'],
  cache: ['threed'],
  // Down to the folders within each model’s: a record is written by a rename.
  stamp: { folders: 2 },
  index: { threed_models: rows<ThreedModel>('state', 'at', 'folder') },
  rebuild,
  things: ({ index }) =>
    index.threed_models
      .find('state = ?', ['ready'], 'rowid asc', MOST_THINGS)
      .map((model) => ({ ...thingOf(model), at: model.at, spaces: [] })),
})

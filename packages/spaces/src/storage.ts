import { defineStorage, rows } from '#packages/store'
import { rebuild } from './files/rebuild.ts'
import type { AutomationRow, Claim, Source, SpaceCard, SpaceRow } from './types.ts'

/** A source’s record without its text, which is long: an index has it, so lists read no texts. */
export const HEAD = "json_remove(json, '$.text')"

/** Mirrors the folders, which are the truth. */
export const index = {
  spaces: rows<SpaceRow>(),
  space_sources: rows<Source>('space', 'kind', 'state').with(`space, ${HEAD}`),
  space_things: rows<Claim>('space', 'thing'),
  space_cards: rows<SpaceCard>('space'),
  space_automations: rows<AutomationRow>('space', 'name', 'trashed'),
}

/** Declared by the Spaces app; the engine reads spaces through it too. */
export const storage = defineStorage({
  id: 'spaces',
  kind: 'core',
  work: ['Spaces'],
  own: ['trash'],
  // What the person drops into a space, and what its automations write, can be any number of files.
  stamp: { folders: 3 },
  index,
  rebuild,
})

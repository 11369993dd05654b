import { modelOf } from '../facts/model-of.ts'
import type { Listing, ModelFacts, PickSeed } from '../facts/types.ts'
import type { LibraryRows } from './rows.ts'
import { PICK_SEEDS, PLAN_SEEDS } from './seeds.ts'
import type { LibraryRow } from './types.ts'

/**
 * Makes the rows that the product ships and that were never made before. One that the person
 * took out, or that couldn’t be made, isn’t tried again.
 */
export function seedRows(rows: LibraryRows, listing: Listing) {
  for (const seed of [...PICK_SEEDS.values(), ...PLAN_SEEDS.values()]) heal(rows, seed)

  // Taken-out picks stay stored: no row at all means that the file was lost.
  const seeded = new Set(rows.lost ? [] : rows.seeded.get())
  const before = seeded.size
  for (const [seeds, pick] of [
    [PICK_SEEDS, true],
    [PLAN_SEEDS, false],
  ] as const) {
    for (const seed of seeds.values()) {
      if (seeded.has(seed.id)) continue
      seeded.add(seed.id)
      const row = rows.get(seed.id) ? undefined : seedRow(seed, pick, listing, rows.now())
      if (row) rows.put(row)
    }
  }
  if (seeded.size > before) rows.seeded.set([...seeded])
}

/** A model’s abilities as they are known now; its other facts stay as they were stored. */
function heal(rows: LibraryRows, { id, facts }: PickSeed) {
  const row = rows.get(id)
  if (!row || !facts) return
  const shipped = abilities(facts)
  const differs = row.facts.structured !== (shipped.structured ?? row.facts.structured)
  if (!differs && row.facts.tools === (shipped.tools ?? row.facts.tools)) return
  rows.put({ ...row, facts: { ...row.facts, ...shipped } })
}

function abilities({ structured, tools }: Partial<ModelFacts>) {
  return {
    ...(structured !== undefined && { structured }),
    ...(tools !== undefined && { tools }),
  }
}

/** Undefined for a seed that OpenRouter doesn’t list and that brings no facts of its own. */
export function seedRow(
  seed: PickSeed,
  pick: boolean,
  listing: Listing,
  now: number,
): LibraryRow | undefined {
  const { id, aliases } = seed
  const listedModel = listing.find(id) ?? listing.snapshot().find((model) => model.id === id)
  const described = listedModel && modelOf(listedModel, seed)
  const through = described ? ['openrouter'] : []
  const row = {
    id,
    pick,
    ...(aliases && { aliases }),
    could: pick ? (seed.could ?? through) : [...through, ...(seed.could ?? [])],
    runs: [],
    at: now,
  }

  if (described) {
    const { id: _, price, tokens, ...facts } = described
    return {
      ...row,
      facts: { ...facts, ...abilities(seed.facts ?? {}) },
      ref: { price, ...(tokens && { tokens }) },
    }
  }
  return seed.facts && { ...row, facts: ownFacts(seed, seed.facts), ref: { price: null } }
}

function ownFacts(seed: PickSeed, facts: Partial<ModelFacts>): ModelFacts {
  const [maker = seed.id] = seed.id.split('/')
  return {
    name: seed.name ?? seed.id,
    section: seed.section ?? 'text',
    maker: { id: maker, name: maker },
    logo: 'generic',
    line: seed.line ?? '',
    best: seed.best ?? '',
    about: seed.about ?? '',
    takes: ['words'],
    makes: ['words'],
    example: 100,
    defaultIn: seed.defaultIn ?? [],
    ...(seed.also && { also: seed.also }),
    ...(seed.speed && { speed: seed.speed }),
    ...facts,
  }
}

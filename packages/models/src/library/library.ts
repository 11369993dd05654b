/*
 * Answers questions about the models and carries out changes to them, over the stored rows, the
 * connections and the ledger. Questions about models take a fresh reading, so they see the latest
 * change, and a method with several steps keeps one reading throughout. Offers reach the rows
 * through the lighting, while removing, restoring and clearing act on the rows directly. The one
 * variable kept here is the connection left out by `without`, which is handed to each reading.
 */
import type { Store } from '#packages/store'
import { HOUSE_PROVIDER, ROLE_DEFAULTS } from '../facts/role-defaults.ts'
import { runId, runParts } from '../facts/run-id.ts'
import type { Listing } from '../facts/types.ts'
import { WORTH } from '../facts/worth.ts'
import type { Ledger } from '../ledger/types.ts'
import { fixOf, instead } from './instead.ts'
import { jobPrice } from './job-price.ts'
import { lighting } from './lighting.ts'
import { type LibraryProviders, type Reading, reading } from './reading.ts'
import { resolve } from './resolve.ts'
import { libraryRows } from './rows.ts'
import { seedRow, seedRows } from './seeding.ts'
import { PICK_SEEDS } from './seeds.ts'
import type { Library, LibraryModel, LibraryRow, ModelRun, PickModel } from './types.ts'

/**
 * The models that the person can pick, whoever runs them. It starts as what the product ships;
 * connections light its models, and grey them when they go.
 */
export function library(
  store: Store,
  listing: Listing,
  ledger: Pick<Ledger, 'byModel'>,
  providers: LibraryProviders,
  log?: (line: string) => void,
): Library {
  const rows = libraryRows(store, log)
  // The lighting’s `add` is held apart because it returns a bare row; the public one below turns
  // that into a model.
  const { add, ...lights } = lighting(rows, providers)
  let leftOut: string | undefined
  const read = () => reading(rows, providers, leftOut)
  seedRows(rows, listing)

  // A run id must name the house provider itself. Any other name is resolved to a model first, and
  // there is no answer when that provider doesn’t run it.
  function houseRun(model: string) {
    const reading = read()
    const parts = runParts(model)
    if (parts) return parts.provider === HOUSE_PROVIDER ? reading.run(model) : undefined
    const libraryModel = resolve(model, rows, reading)
    return libraryModel && reading.run(runId(HOUSE_PROVIDER, libraryModel.id))
  }

  // Makes a pick’s row from its seed without storing it, so that `picks` can show it; only
  // `restore` puts it among the rows.
  function madeRow(id: string): LibraryRow | undefined {
    const seed = PICK_SEEDS.get(id)
    return seed && seedRow(seed, true, listing, rows.now())
  }

  function pick(id: string, reading: Reading): PickModel | undefined {
    const row = rows.get(id) ?? madeRow(id)
    return row && { ...reading.view(row), ...(row.removed && { removed: true }) }
  }

  return {
    ...lights,
    all: () => read().all(),
    mine: () => read().all(),
    get: (id) => read().get(id),
    has: (id) => read().get(id) !== undefined,
    ids: () => rows.oldest().map((row) => row.id),
    resolve: (said) => resolve(said, rows, read()),
    run: (id) => read().run(id),
    runs({ section } = {}) {
      const reading = read()
      return reading.all(section).flatMap(reading.runsOf)
    },
    runsOf: (model) => read().runsOf(model),
    anyRunOf(said) {
      const reading = read()
      const model = resolve(said, rows, reading)
      const run = model && reading.runsOf(model)[0]
      return run && { run, provider: run.providerName }
    },
    houseRun,
    cheapest(section = 'text') {
      const reading = read()
      const runs = reading.all(section).filter(writes).flatMap(reading.runsOf)
      return runs.reduce<ModelRun | undefined>(cheaper, undefined)
    },
    forRole: (role) => read().run(ROLE_DEFAULTS[role]),
    add(conn, offer) {
      const { row, added } = add(conn, offer)
      return { model: read().view(row), added }
    },
    // The view is taken before the change, so the caller gets the model as it stood. A pick keeps
    // its row under a mark, any other row is deleted.
    remove(id) {
      const row = rows.get(id)
      if (!row || row.removed) return undefined
      const model = read().view(row)
      if (row.pick) rows.put({ ...row, removed: true })
      else rows.remove(id)
      return model
    },
    // `gone` is for a model that the rows may no longer hold, since looking up its id would then
    // find nothing.
    next(id, gone) {
      const reading = read()
      const model = gone ?? reading.get(id)
      return model && instead(model, reading, ledger)
    },
    picks() {
      const reading = read()
      return [...PICK_SEEDS.keys()].flatMap((id) => pick(id, reading) ?? [])
    },
    restore(id) {
      const stored = rows.get(id)
      if (stored && !stored.removed) return read().view(stored)
      const row = stored ?? madeRow(id)
      if (!row) return undefined
      const { removed: _, ...back } = row
      return read().view(rows.put({ ...back, at: rows.now() }))
    },
    // `only` holds the models that would be left with no provider if this connection went.
    runBy(connection) {
      const runs = read()
        .all()
        .filter((model) => model.providers.includes(connection))
      return { runs, only: runs.filter((model) => model.providers.length === 1) }
    },
    // The work must finish before it returns: a promise’s later steps would see the connection
    // again. A nested call replaces the outer connection for its duration and then puts it back,
    // even when the work throws.
    without(connection, work) {
      const before = leftOut
      leftOut = connection
      try {
        return work()
      } finally {
        leftOut = before
      }
    },
    fix: (model) => fixOf(model, read(), providers),
    price: (id, job = {}) => jobPrice(id, job, read(), listing),
    worth: (id) => WORTH.find((line) => line.id === id)?.line,
    clear() {
      rows.clear()
      // Forgetting comes before seeding, so that shipped models which were taken out return as
      // well.
      rows.seeded.forget()
      seedRows(rows, listing)
    },
  }
}

/**
 * Keeps `cheapest` from offering a text model that can’t use tools or doesn’t make words; other
 * sections pass as they are.
 */
function writes({ section, tools, makes }: LibraryModel) {
  return section !== 'text' || (tools !== false && makes.includes('words'))
}

/**
 * A run without a price is never chosen, and of two equal prices the earlier run stays.
 */
function cheaper(best: ModelRun | undefined, run: ModelRun) {
  if (!run.price) return best
  return best?.price && best.price.usd <= run.price.usd ? best : run
}

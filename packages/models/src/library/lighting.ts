/*
 * Keeps the runs on the library’s rows in step with what connections offer. `light` compares the
 * stored rows with one connection’s offers and adds, renews or drops its run, `unlight` takes its
 * runs away, and `add` finds the row for a single offer or makes one. Changes are made on copies
 * that are then put back into the rows. A row gets at most one run per connection, which the
 * lookups by connection rely on.
 */
import { isDeepStrictEqual } from 'node:util'
import type { Connection, Offer } from '../providers/types.ts'
import { offerIndex } from './offer-index.ts'
import { offeredRow, runOf } from './offered.ts'
import type { LibraryProviders } from './reading.ts'
import type { LibraryRows } from './rows.ts'
import { PLAN_SEEDS } from './seeds.ts'
import type { LibraryRow, ProviderRun } from './types.ts'

/** How the connections’ offers reach the rows: which of them each connection runs. */
export function lighting(rows: LibraryRows, providers: LibraryProviders) {
  /** The row with its run of this offer in place; a renewed run keeps its `at` and its place. */
  function lit(row: LibraryRow, offer: Offer, conn: Connection): LibraryRow {
    const old = row.runs.find((run) => run.provider === conn.id)
    const about = { section: row.facts.section, ref: row.ref }
    const run = runOf(offer, about, conn, providers.def(conn.provider), old?.at ?? rows.now())
    const runs = old ? row.runs.map((one) => (one === old ? run : one)) : [...row.runs, run]
    return { ...row, runs }
  }

  const isPlan = ({ provider }: Connection) => providers.def(provider)?.tier === 'subscription'

  /** The row without the connection’s run. */
  function left(row: LibraryRow, conn: Connection): LibraryRow {
    const runs = row.runs.filter((run) => run.provider !== conn.id)
    const { addedFrom = [] } = row
    // A plan’s model that a connection outside plans was running must have been added by hand.
    // Noting the connection lets `light` bring it back later, and the last check keeps an id from
    // being noted twice.
    const wasAdded = PLAN_SEEDS.has(row.id) && !isPlan(conn) && !addedFrom.includes(conn.id)
    const rest = wasAdded ? { ...row, runs, addedFrom: [...addedFrom, conn.id] } : { ...row, runs }
    // While another connection still runs the row, nothing is noted; `was` names the one that ran
    // it last.
    if (runs.length > 0) return rest
    return { ...rest, was: { provider: conn.id, name: conn.name, at: rows.now() } }
  }

  return {
    // `stays` can hold on to a run whose model is missing from the offers; without it the run is
    // dropped. A renewed run is reported neither as lit nor as dropped.
    light(conn: Connection, offers: readonly Offer[], stays?: (model: string) => boolean) {
      const offered = offerIndex(conn, offers)
      const alike = (row: LibraryRow, run?: ProviderRun) => {
        const offer = offered.alike(row)
        // A likeness in name may not hand a run to another owner: a row that runs openai/gpt-5
        // refuses azure/gpt-5. A row without a run has no owner to compare and takes the offer.
        return offer && run && ownerOf(offer.id) !== ownerOf(run.model) ? undefined : offer
      }
      const changed: { lit: string[]; dropped: string[] } = { lit: [], dropped: [] }
      for (const row of rows.lastStored()) {
        const run = row.runs.find(by(conn))
        const ran = run !== undefined
        const isOthers = PLAN_SEEDS.has(row.id) && !isPlan(conn)
        if (isOthers && !ran && !row.addedFrom?.includes(conn.id)) continue
        // The surest match goes first: the row’s own id or alias, then the model that the run
        // already uses, and only then a similar name.
        const offer = offered.exactly(row) ?? (run && offered.named(run.model)) ?? alike(row, run)
        if (offer) {
          const next = lit(row, offer, conn)
          if (!ran) changed.lit.push(row.id)
          // Lighting again with unchanged offers puts nothing, so it causes no needless write.
          if (!isDeepStrictEqual(next, row)) rows.put(next)
        } else if (run && !stays?.(run.model)) {
          changed.dropped.push(row.id)
          rows.put(left(row, conn))
        }
      }
      return changed
    },
    // Each row that had a run is changed, but only those left with none, and not taken out by the
    // person, are reported.
    unlight(conn: Connection) {
      const ran = rows.lastStored().filter((row) => row.runs.some(by(conn)))
      return ran
        .map((row) => rows.put(left(row, conn)))
        .filter((row) => row.runs.length === 0 && !row.removed)
        .map((row) => row.id)
    },
    add(conn: Connection, offer: Offer) {
      const offered = offerIndex(conn, [offer])
      // A similar name counts only if the connection doesn’t already run that row under another
      // id; otherwise the new offer would push that run out.
      const storedRow = rows
        .lastStored()
        .find(
          (row) => offered.exactly(row) ?? (!runsAnother(row, offer, conn) && offered.alike(row)),
        )
      if (!storedRow) {
        const row = offeredRow(offer, conn, providers.def(conn.provider), rows.now())
        return { row: rows.put(row), added: true }
      }
      // A removed row loses its mark, takes the present time and counts as added. A row in use
      // only gets its run placed or renewed.
      const { removed = false, ...row } = lit(storedRow, offer, conn)
      return { row: rows.put(removed ? { ...row, at: rows.now() } : row), added: removed }
    },
  }
}

/** The connection runs the row under another id, so that this offer stands beside it. */
function runsAnother({ runs }: LibraryRow, { id }: Offer, conn: Connection) {
  const run = runs.find(by(conn))
  return run !== undefined && run.model !== id
}

/** "azure" of "azure/gpt-5": an address may pass on to several companies. */
function ownerOf(model: string) {
  // Without a slash lastIndexOf gives -1, and a slice to -1 would keep all but the last letter;
  // raised to 0 it gives an empty owner.
  return model.slice(0, Math.max(0, model.lastIndexOf('/')))
}

function by(conn: Connection) {
  return (run: ProviderRun) => run.provider === conn.id
}

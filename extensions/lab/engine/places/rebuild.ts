import type { RunRow } from '../types/places.ts'
import type { LabHandle } from '../types/state.ts'
import { experimentRow } from './experiment-row.ts'
import { followPlaces } from './follow-places.ts'
import { indexShelves } from './index-shelves.ts'
import { experimentIds, pileOf } from './place-records.ts'
import { recordsOf, runRow } from './records.ts'
import { resultsOf } from './results.ts'
import { spendOf } from './spend.ts'

/**
 * Fills the emptied index from the Lab’s files. The store calls it as it opens, before there is a
 * `lab()`: what it reaches takes the home’s path.
 */
export function rebuild(handle: LabHandle) {
  const { files, index } = handle
  const { root } = files.work('Lab')
  try {
    followPlaces(root)
  } catch {
    // On a full disk those that were renamed are away until the next time.
  }
  const allRuns: RunRow[] = []
  for (const id of experimentIds(root)) {
    const { row, runs = [], cards = [] } = filesOfExperiment(root, id) ?? {}
    if (!row) continue
    index.lab_experiments.put(row)
    for (const run of runs) {
      index.lab_runs.put(run)
      allRuns.push(run)
    }
    for (const card of cards) {
      index.lab_cards.put({ id: `${id}/${card.n}`, experiment: id, ...card })
    }
  }
  for (const spend of spendOf(allRuns)) index.lab_spend.put(spend)
  indexShelves(handle)
}

/** Undefined for one with damaged files: it must not keep the others out. */
function filesOfExperiment(root: string, id: string) {
  try {
    const pile = pileOf(root, id)
    const runs = recordsOf(pile).map(runRow)
    return { row: experimentRow(root, id, runs), runs, cards: resultsOf(pile) }
  } catch {
    return undefined
  }
}

import { showCard } from '../cards/cards.ts'
import { indexCards, indexExperiment, indexRun } from '../places/indexed.ts'
import { writeRecord } from '../places/records.ts'
import { lab } from '../state/lab.ts'
import type { RunRecord } from '../types/runs.ts'
import { keyOf } from './live-runs.ts'

/** Writes down a run that has ended, and shows its cards. What fails is logged, and costs nothing else. */
export function keepEnded(pile: string, record: RunRecord) {
  const { experiment, cards } = record
  attempt(record, 'its record wasn’t written', () => writeRecord(pile, record))
  for (const card of cards) {
    attempt(record, 'a card wasn’t shown', () => showCard(experiment, pile, { card }))
  }
  indexNow(record)
  if (cards.length > 0) attempt(record, 'its cards aren’t listed', () => indexCards(experiment))
}

/** Brings the rows of a run and its experiment in step with the record. */
export function indexNow(record: RunRecord) {
  attempt(record, 'it isn’t listed', () => {
    indexRun(record)
    indexExperiment(record.experiment)
  })
}

/** Logs what couldn’t be done for a run. */
export function notDone(run: Pick<RunRecord, 'experiment' | 'n'>, what: string) {
  return (error: unknown): undefined => {
    lab().log(`lab: run ${keyOf(run)}: ${what}`, error)
  }
}

/** Does what may fail without cost to the run. */
export function attempt(
  run: Pick<RunRecord, 'experiment' | 'n'>,
  what: string,
  step: () => unknown,
) {
  try {
    step()
  } catch (error) {
    notDone(run, what)(error)
  }
}

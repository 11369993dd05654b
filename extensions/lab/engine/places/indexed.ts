import { whenOf } from '#packages/contracts'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'
import type { RunRecord } from '../types/runs.ts'
import { experimentRow } from './experiment-row.ts'
import { pileOf } from './place-records.ts'
import { runRow } from './records.ts'
import { resultOf, resultsOf } from './results.ts'
import { spendOf } from './spend.ts'

/** Brings an experiment’s row in step with its files and its runs’ rows; one that is gone has none. */
export function indexExperiment(id: string) {
  const { h, root } = lab()
  const { lab_experiments: experiments, lab_runs: runs } = h.index
  const row = experimentRow(root, id, runs.all('experiment = ?', [id]))
  if (row) experiments.put(row)
  else experiments.del(id)
}

/** Brings the row of one card in step with its file. */
export function indexCard(id: string, n: number) {
  const { h, root } = lab()
  const { lab_cards: cards } = h.index
  const card = resultOf(pileOf(root, id), n)
  if (card) cards.put({ id: `${id}/${n}`, experiment: id, ...card })
  else cards.del(`${id}/${n}`)
}

export function indexCards(id: string) {
  const { h, root } = lab()
  const { lab_cards: cards } = h.index
  cards.batch(() => {
    cards.run('delete from @t where experiment = ?', id)
    for (const card of resultsOf(pileOf(root, id))) {
      cards.put({ id: `${id}/${card.n}`, experiment: id, ...card })
    }
  })
}

/** Whenever a run began or ended. What its day took is summed anew, so the order doesn’t count. */
export function indexRun(record: RunRecord) {
  const { lab_runs: runs, lab_spend: spend } = lab().h.index
  const day = whenOf(record.started, { day: true })
  runs.batch(() => {
    runs.put(runRow(record))
    spend.run('delete from @t where day = ?', day)
    for (const row of spendOf(runs.all('day = ?', [day]))) spend.put(row)
  })
  changed('runs', record.experiment)
}

/** Whether a run of the experiment goes on. */
export function isRunning(id: string): boolean {
  const { lab_runs: runs } = lab().h.index
  return runs.count("experiment = ? and state = 'running'", [id]) > 0
}

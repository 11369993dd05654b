import { perEngine } from '#packages/engine'
import { readRecord } from '../../places/records.ts'
import { runLine } from '../../runs/words.ts'
import { lab } from '../../state/lab.ts'
import type { RunRecord } from '../../types/runs.ts'

/** A run as agents are told of it. */
interface ListedRun extends Pick<RunRecord, 'n' | 'kind' | 'state'> {
  /** Its first line. */
  ran: string
  line: string
}

/**
 * The runs that have ended, by their ids. A chat reads an experiment at every step of its turn, and the
 * records of a thousand runs would hold up everybody else each time.
 */
const endedRuns = perEngine(() => new Map<string, { started: number; run: ListedRun }>())

export function listedRuns(experiment: string, pile: string): ListedRun[] {
  const rows = lab().h.index.lab_runs.all('experiment = ?', [experiment])
  return rows
    .toSorted((one, other) => one.n - other.n)
    .flatMap(({ id, n, started }) => {
      const ended = endedRuns().get(id)
      // A new experiment may have got the id of one that was deleted.
      if (ended?.started === started) return ended.run
      const record = readRecord(pile, n)
      if (!record) return []
      const run = runForAgents(record)
      if (run.state !== 'running') endedRuns().set(id, { started, run })
      return run
    })
}

function runForAgents(record: RunRecord): ListedRun {
  const { n, kind, state, ran } = record
  const [first = ''] = ran.split('\n')
  return { n, kind, ran: first.slice(0, 200), state, line: runLine(record) }
}

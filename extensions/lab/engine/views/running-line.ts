import { line } from '#packages/contracts'
import { pileOf } from '../places/place-records.ts'
import { readRecord } from '../places/records.ts'
import { soFar } from '../runs/live-runs.ts'
import { joined } from '../runs/words.ts'
import { lab } from '../state/lab.ts'
import { turnOf } from '../state/live-turns.ts'

const MOST_RAN = 50

/** What goes on in an experiment: "Running · epoch 3 of 10"; undefined when nothing does. */
export function runningLine(experiment: string): string | undefined {
  const { h, root } = lab()
  const rows = h.index.lab_runs.all("experiment = ? and state = 'running'", [experiment])
  const n = Math.max(0, ...rows.map((row) => row.n))
  const record = n > 0 ? readRecord(pileOf(root, experiment), n) : undefined
  if (!record) return turnOf(experiment) && 'Working'
  const { metrics } = soFar(experiment, n) ?? record
  return joined(
    'Running',
    epochWords(metrics.at(-1)) ?? line(record.ran.trim().split('\n', 1)[0], MOST_RAN),
  )
}

function epochWords({ epoch, epochs }: Record<string, number> = {}): string | undefined {
  if (typeof epoch !== 'number') return undefined
  return `epoch ${epoch}${typeof epochs === 'number' ? ` of ${epochs}` : ''}`
}

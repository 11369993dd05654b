import { missing, TessaryError } from '#packages/contracts'
import { indexExperiment } from '../places/indexed.ts'
import { readRecord, runName } from '../places/records.ts'
import { pileFor } from '../places/workspace.ts'
import { restoreTo } from '../snapshots/restore.ts'
import { lab } from '../state/lab.ts'
import type { WentBack } from '../types/runs.ts'
import { runsGoing } from './live-runs.ts'

/** Puts an experiment’s place back as it was after a run. Throws 409 while a run goes on. */
export async function goBack(experiment: string, n: number): Promise<WentBack> {
  const pile = pileFor(experiment)
  const { snapshot: id, big = {} } = readRecord(pile, n) ?? {}
  const name = runName(n)
  if (!id) throw missing(`Run ${name} has no snapshot to go back to.`)
  if (runsGoing(experiment).length > 0) {
    const fix = 'Stop it first, then go back.'
    throw new TessaryError('A run is going in this experiment.', { fix, status: 409 })
  }
  const back = await restoreTo(
    pile,
    id,
    `Lab: back to after run ${name}`,
    `Lab: before going back to run ${name}`,
  )
  const changed = Object.keys(big).filter((path) => back.big[path] !== big[path])
  const lost = [...new Set([...changed, ...back.missing])].sort()
  indexExperiment(experiment)
  const rest = lost.length > 0 ? `; not put back (too big for snapshots): ${lost.join(', ')}` : ''
  lab().log(`lab: ${experiment}: back to how it was after run ${name}${rest}`)
  return { snapshot: back.after ?? null, kept: back.before ?? null, missing: lost }
}

import { findRecord } from '../automations/records.ts'
import { spaceOpen } from '../places.ts'
import { runWords } from '../runs/run-words.ts'
import { runsOf, runTrace } from '../runs/view.ts'
import type { Act } from './types.ts'

const RUNS = 5

/** What its last runs gave back, or one run with all its steps. */
export const readRuns: Act = ({ space: { id: space }, name, run, limit = RUNS, before, ctx }) => {
  const { title } = findRecord(space, name)
  const data = { space, automation: name, now: ctx.now() }
  if (run) {
    const view = runTrace(space, name, run)
    return {
      summary: `“${title}”, ${runWords(view)}`,
      data: { ...data, run: view },
      open: `#/logs/run/${view.id}`,
    }
  }
  const { runs, more } = runsOf(space, name, { limit, ...(before !== undefined && { before }) })
  const [newest] = runs
  const which = runs.length === 1 ? 'its last run' : `its last ${runs.length} runs`
  const summary = newest
    ? `“${title}”: ${which}; the newest ${runWords(newest)}`
    : `“${title}” hasn’t run yet`
  return { summary, data: { ...data, runs, more }, open: spaceOpen(space) }
}

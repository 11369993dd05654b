import type { Run } from '#packages/contracts'
import type { Table } from '#packages/store'

/** The columns that hardly ever change. */
const FIXED = ['app', 'parent', 'started', 'chat'] as const

/**
 * Writes a run in the place of what is `stored` of it. Most writes change no more than the state,
 * and each column that is set anew costs its indexes.
 */
export function writeRun(table: Table<Run>, run: Run, stored?: Run) {
  if (stored && FIXED.every((field) => stored[field] === run[field])) {
    const set = 'update @t set state = ?, json = ? where id = ?'
    table.run(set, run.state, JSON.stringify(run), run.id)
  } else {
    table.put(run)
  }
}

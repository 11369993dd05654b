import { defineStorage, rows } from '#packages/store'
import type { StoredRun } from './running/run-record.ts'
import type { TraceRow } from './types.ts'

/** Whether a run was a check run, as a query asks it. */
export const IS_TRIAL = "json_extract(json, '$.trial')"

export const storage = defineStorage({
  id: 'workflow',
  kind: 'package',
  data: {
    workflow_runs: rows<StoredRun>('workflow', 'space', 'started').with(
      // An automation’s latest runs, without sorting all it ever had.
      'workflow, started',
      // How many it had, without reading any.
      `workflow, ${IS_TRIAL}`,
    ),
    workflow_traces: rows<TraceRow>('run'),
  },
  /** The Python environments of scripts that ask for packages. */
  cache: ['scripts'],
})

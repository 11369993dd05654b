import { defineStorage, rows } from '#packages/store'
import type { StoredRun } from './running/run-record.ts'
import type { TraceRow } from './types.ts'

export const storage = defineStorage({
  id: 'workflow',
  kind: 'package',
  data: {
    workflow_runs: rows<StoredRun>('workflow', 'space', 'started').with(
      // An automation’s latest runs, without sorting all it ever had.
      'workflow, started',
    ),
    workflow_traces: rows<TraceRow>('run'),
  },
  /** The Python environments of scripts that ask for packages. */
  cache: ['scripts'],
})

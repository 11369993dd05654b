import type { CallFailure, Run, RunStep } from '#packages/contracts'
import { defineStorage, rows } from '#packages/store'
import type { LongInput } from './long-inputs.ts'

export const storage = defineStorage({
  id: 'runs',
  kind: 'package',
  data: {
    runs: rows<Run>('app', 'parent', 'state', 'started', 'chat').with(
      // The rail asks for unseen failures after every batch of events.
      "state, json_extract(json, '$.seen') where state = 'failed'",
      // An app’s latest runs, without sorting all it ever did.
      'app, started',
      // What each provider charged in a month. Most runs cost nothing, and are in neither.
      `json_extract(json, '$.provider'), started, json_extract(json, '$.cost')
       where coalesce(json_extract(json, '$.provider'), json_extract(json, '$.cost')) is not null`,
      "started where json_extract(json, '$.elsewhere') is not null",
    ),
    run_inputs: rows<LongInput>(),
    run_steps: rows<RunStep>('run', 'at'),
    run_call_failures: rows<CallFailure>('fn', 'at', 'run', 'chat'),
  },
})

import { oneLine } from '#packages/contracts'
import type { Table } from '#packages/store'
import { compile } from '../language/compile.ts'
import type { CompileOptions, CompileResult } from '../language/context.ts'
import type { Says } from '../reading/node-words.ts'
import type { Outlets } from '../run/types.ts'
import { storage } from '../storage.ts'
import type { PlacedOutlets, RunPlace, TraceRow, WorkflowsDeps } from '../types.ts'
import { functionsOf } from '../world/functions-of.ts'
import type { RunRecord, StoredRun } from './run-record.ts'

/** What every run of one engine’s automations works with. */
export interface RunKit extends Omit<WorkflowsDeps, 'app' | 'log' | 'outlets'> {
  app: string
  log(line: string): void
  table: Table<StoredRun>
  traces: Table<TraceRow>
  /** The runs under way, by their id. */
  live: Map<string, RunRecord>
  /** Where Python environments are kept; a home in memory has no place for them. */
  envs?: string
  says: Says
  /** Against the functions and models of this moment. */
  compile(program: string, options?: CompileOptions): CompileResult
  useOutlets(outlets: PlacedOutlets): void
  outletsFor(place: RunPlace): Outlets
  /** Aborted when the engine closes; nothing is written after that. */
  closing: AbortSignal
}

export function runKit(deps: WorkflowsDeps, closing: AbortSignal): RunKit {
  const { store, registry, models, app = 'spaces', log = () => {} } = deps
  const { data, files, memory } = store.open(storage)
  let outlets = deps.outlets ?? {}

  return {
    ...deps,
    app,
    log,
    table: data.workflow_runs,
    traces: data.workflow_traces,
    live: new Map(),
    envs: memory ? undefined : files.cache('scripts').root,
    says: (name) => oneLine(registry.get(name)?.says ?? '') || undefined,
    compile: (program, options) =>
      compile(program, { functions: functionsOf(registry), models: models?.() }, options),
    useOutlets(given) {
      outlets = given
    },
    outletsFor(place) {
      const { keep, notify } = outlets
      return {
        ...(keep && { keep: (ask) => keep(ask, place) }),
        ...(notify && { notify: (ask) => notify(ask, place) }),
      }
    },
    closing,
  }
}

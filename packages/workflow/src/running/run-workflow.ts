import { mkdirSync } from 'node:fs'
import { basename, dirname, resolve } from 'node:path'
import { blocked, present } from '#packages/contracts'
import { makeId } from '#packages/store'
import { revisionOr404, workflowOf } from '../automations/views.ts'
import type { GraphReport } from '../run/types.ts'
import type { AutomationStore, RunWorkflowOptions, WorkflowRecord, WorkflowRun } from '../types.ts'
import { carryOut, startRun } from './carry-out.ts'
import { graphRun } from './graph-run.ts'
import type { RunKit } from './run-kit.ts'
import { checkValues } from './values.ts'

/** Runs an automation’s vetted revision, or its latest as a trial. */
export async function runWorkflow(
  kit: RunKit,
  automations: AutomationStore,
  record: WorkflowRecord,
  values: Record<string, unknown>,
  options: RunWorkflowOptions,
): Promise<WorkflowRun> {
  const { store } = kit
  const { id: workflow, name, space } = record
  const { origin = 'schedule', parent } = options
  const trial = options.trial === true
  const { vetted } = workflowOf(record, { automations, jobs: kit.jobs })
  if (!trial && vetted === null) {
    throw blocked(
      `“${name}” isn’t vetted yet, so it doesn’t run.`,
      'Look it over and vet a version of it in its space, or try it.',
    )
  }
  const revision = trial ? record.latest : (vetted ?? record.latest)
  const { program, graph } = revisionOr404(record, revision, automations)
  checkValues(graph, values)

  const id = makeId('run')
  const folder = automations.folder(record)
  const cwd = options.cwd ? resolve(store.paths.temp, options.cwd) : (folder ?? store.temp.of(id))
  const how = trial ? ', a trial' : origin === 'schedule' ? ', on its schedule' : ''
  const what = options.what ?? name + how
  const { started } = startRun(kit, present({ id, origin, what, parent }))

  const { row } = await carryOut(
    kit,
    {
      id,
      workflow,
      space,
      name,
      revision,
      trial,
      values,
      cwd,
      origin,
      started,
      finished: null,
      ended: null,
    },
    graph,
    async (run) => {
      mkdirSync(cwd, { recursive: true })
      const compiled = kit.compile(program)
      if (!compiled.ok) return noLongerCompiles(name, revision, compiled.error)
      return graphRun(kit, run, compiled.graph, {
        values,
        cwd,
        folder: folder && programFolder(folder),
        space: { id: space, folder: cwd },
        automation: { id: workflow, name },
        outlets: kit.outletsFor({ space, workflow: name, run: id, trial, revision }),
      })
    },
  )
  return row
}

/** Runs write in the program’s `files`, beside its scripts and its memory. */
function programFolder(kept: string): string {
  return basename(kept) === 'files' ? dirname(kept) : kept
}

/** A function that it calls changed or went since it was vetted. */
function noLongerCompiles(name: string, revision: number, problems: string): GraphReport {
  const reason = `version ${revision} of ${name} no longer compiles, so nothing was run; save a version that does:\n${problems}`
  return { ended: 'failed', reason, result: null, nodes: [], made: [], cost: 0, ms: 0 }
}

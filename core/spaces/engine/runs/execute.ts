import { messageOf, type Origin, present, problemOf, TessaryError } from '#packages/contracts'
import { inAccounts } from '#packages/functions'
import {
  begunRun,
  CHECK_LIMIT,
  callsIn,
  closeRun,
  endedRun,
  language,
  PROGRAM,
  type ProgramRun,
  writeRun,
} from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { compile, LANGUAGE_OPTIONS } from '../automations/compile.ts'
import { newestFor } from '../automations/items/newest-for.ts'
import { recordOf } from '../automations/records.ts'
import { changed, spaces } from '../bound.ts'
import { JOB } from '../shared.ts'
import { heldFor } from '../sources/held-for.ts'
import type { AutomationRun } from '../types.ts'
import { goingRuns } from './going.ts'
import { outletsFor } from './outlets.ts'
import { type Program, programToRun } from './program-to-run.ts'

export interface ExecuteOptions {
  /** A try: whatever would change something is held back. */
  check: boolean
  by: AutomationRun['by']
  origin: Origin
  /** What started it, in words. */
  start?: string
  items?: unknown[]
  /** The run it belongs to. */
  parent?: string
}

/** Runs it once, to its end. Throws only when nothing was started. */
export async function execute(
  given: SpaceAutomation,
  options: ExecuteOptions,
): Promise<AutomationRun> {
  const { e, closed } = spaces()
  const { check, by, origin, start, parent } = options
  const program = programToRun(given, options)
  const { record, revision } = program
  const opened = e.runs.start(
    present({
      app: 'spaces',
      function: JOB,
      origin,
      parent,
      what: whatOf(record, options, revision),
    }),
  )
  let run: AutomationRun = begunRun(opened, {
    automation: record.name,
    space: record.space,
    revision,
    check,
    working: !check && revision === null ? (true as const) : undefined,
    by,
    start,
    items: options.items?.length ?? 0,
    kept: [],
    told: [],
  })
  const { id } = run
  const from = performance.now()
  if (!check) {
    const isApproved = revision !== null && !record.paused
    const calls = isApproved ? callsIn(program.files[PROGRAM] ?? '') : new Set<string>()
    goingRuns().set(id, { automation: record.id, revision, calls })
  }

  let ran: Partial<ProgramRun>
  try {
    keepRun(record, run)
    let { items } = options
    if (check && !items) {
      const tried = await toTry(program, id)
      items = tried.items
      run = present({ ...run, ...tried, items: items.length })
      keepRun(record, run)
    }
    ran = await inAccounts(heldFor(record.space), () =>
      runProgram(program, id, { ...options, items: items ?? [] }),
    )
  } catch (error) {
    closed.throwIfAborted()
    const { line, detail } = problemOf(error)
    const reason = [error instanceof TessaryError ? line : '', detail].filter(Boolean).join('\n')
    ran = { state: e.runs.isStopped(id) ? 'stopped' : 'failed', reason }
  } finally {
    goingRuns().delete(id)
  }

  const { kept = [], told = [] } = ran
  run = { ...endedRun(e, run, ran, performance.now() - from), kept, told }
  try {
    keepRun(record, run)
  } catch (error) {
    // It has acted all the same.
    e.log(`spaces: a run of “${record.title}” couldn’t be kept`, problemOf(error))
  }
  closeRun(e, run)
  changed(record.space)
  return run
}

function whatOf(
  { title }: SpaceAutomation,
  { check, by, start }: ExecuteOptions,
  revision: number | null,
): string {
  if (check) return `Ran “${title}” once, holding back what it changes`
  if (by !== 'you') return `${title} ran${start ? `, ${start}` : ''}`
  return `You ran “${title}” once, ${revision === null ? 'its working copy' : `revision ${revision}`}`
}

/** The newest item that would start the program, which a try runs on. */
async function toTry({ record: { space }, files }: Program, run: string) {
  try {
    const compiled = compile(files[PROGRAM] ?? '')
    const { items, on, none } = await newestFor(space, compiled.ok ? compiled.trigger : null, run)
    return { items, on: on ?? undefined, none: none ?? undefined }
  } catch (error) {
    return { items: [], none: `couldn’t read its source to try it on: ${messageOf(error)}` }
  }
}

function runProgram(
  { record, files, revision }: Program,
  run: string,
  { check, by, items }: ExecuteOptions,
): Promise<ProgramRun> {
  const { e, files: kept, memory } = spaces()
  const { id, name, space, values } = record
  const home = kept.automations.home(record)
  const folder = kept.automations.folder(record)
  return language(e).run(files[PROGRAM] ?? '', {
    ...LANGUAGE_OPTIONS,
    caller: {
      space: present({ id: space, folder }),
      automation: { id, name },
      run,
    },
    ...(!memory && { folder: home.root }),
    files,
    input: { items: items ?? [], by, at: e.store.now() },
    values,
    revision: revision ?? 0,
    outlets: outletsFor(record, run),
    ...(check && { check, limit: CHECK_LIMIT }),
  })
}

/** An automation that went meanwhile gets no folder again. */
function keepRun({ id }: SpaceAutomation, run: AutomationRun) {
  const record = recordOf(id)
  if (!record || record.trashed) return
  writeRun(spaces().files.automations.home(record), run)
  changed(record.space)
}

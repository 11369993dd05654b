import { badInput, blocked, line, present, problemOf } from '#packages/contracts'
import { inAccounts } from '#packages/functions'
import {
  type AutomationRun,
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
import { dataOf, type RunProgramOptions, type WorkingFiles } from '#packages/workflow'
import { inbox } from '../../bound.ts'
import { whoOf } from '../../organize/who-of.ts'
import { connectorOf } from '../../shared.ts'
import type { InboxAutomation, InboxItem } from '../../types.ts'
import { languageOptions } from '../records/compile-program.ts'
import { changedAutomation, gate } from '../records/gate.ts'
import { diskFolderOf, folderOf, isThere } from '../records/records.ts'
import { goingRuns } from './going-runs.ts'
import { outletsOf } from './outlets.ts'

/** The function that automations’ runs name. */
export const AUTOMATION = 'inbox.automation'

/** Reads of what is kept, which a check run may make. */
const KEPT_READS = ['inbox.list_items', 'inbox.search_items', 'inbox.item', 'inbox.list_labels']

/** Characters of a name in what a run says of itself. */
const MOST_NAME = 80

const BACKLOG_HOLD = 'not sent for a message already here'

export interface ExecuteOptions {
  /** Runs the working files, holding back all that they would do. */
  check: boolean
  /** The message that it acts on. */
  item?: InboxItem | undefined
  /** The message as its event’s fields. */
  fields?: Record<string, unknown> | undefined
  /** "gmail.mail" */
  event?: string | undefined
  by: string
  /** The message was here before the automation was on: it rings nobody. */
  backlog?: boolean
  /** The run that a check run hangs under. */
  parent?: string | undefined
}

/** What is run, as it was approved or as it is now. */
interface Program {
  files: WorkingFiles
  revision: number | null
}

/**
 * Runs an automation’s program once. Throws only when nothing was started: an acting run’s files
 * must be the approved ones.
 */
export async function execute(
  given: InboxAutomation,
  options: ExecuteOptions,
): Promise<AutomationRun> {
  const { e, closed } = inbox()
  const { check, item, by } = options
  const { automation, ...program } = runnableProgram(given, check)
  const where = item && placeWords(item)
  const opened = e.runs.start(
    present({
      app: 'inbox',
      function: AUTOMATION,
      origin: check ? 'app' : 'schedule',
      what: check
        ? `Ran “${automation.title}” once, holding back what it changes`
        : `${automation.title}, on ${where ?? 'a message'}`,
      parent: options.parent,
    }),
  )
  const begun: AutomationRun = begunRun(opened, {
    automation: automation.name,
    item: item?.id,
    revision: program.revision,
    check,
    by,
    start: check ? undefined : where && `on ${where}`,
    items: item ? 1 : 0,
  })
  const { id } = begun
  const from = performance.now()
  const calls = check ? new Set<string>() : callsIn(program.files[PROGRAM] ?? '')
  const { revision } = program
  goingRuns().set(id, { automation: automation.id, item: item?.id, revision, calls })

  let ran: Partial<ProgramRun>
  try {
    keepRun(automation, begun)
    ran = await inAccountOf(item, () => runProgram(automation, program, id, options))
  } catch (error) {
    closed.throwIfAborted()
    ran = { state: e.runs.isStopped(id) ? 'stopped' : 'failed', reason: problemOf(error).line }
  } finally {
    goingRuns().delete(id)
  }

  const run = endedRun(e, begun, ran, performance.now() - from)
  try {
    keepRun(automation, run)
  } catch (error) {
    // It has acted all the same.
    e.log(`inbox: a run of “${automation.title}” couldn’t be kept`, problemOf(error))
  }
  closeRun(e, run)
  return run
}

/** An acting run has the approved files, whatever is written in the folder while it goes. */
function runnableProgram(given: InboxAutomation, check: boolean) {
  const { rec: automation, files, gate: state, revision } = gate().look(given)
  if (!check && (state !== 'approved' || !revision)) {
    throw blocked(
      `“${automation.title}” isn’t approved as it is now, so it doesn’t act.`,
      'Open it in Inbox and approve it.',
    )
  }
  if (!files[PROGRAM]?.trim()) throw badInput('There is no program yet.')
  return { automation, files, revision: check || !revision ? null : revision.number }
}

function runProgram(
  automation: InboxAutomation,
  { files, revision }: Program,
  run: string,
  { check, item, fields, event, backlog }: ExecuteOptions,
): Promise<ProgramRun> {
  const { e } = inbox()
  const { id, name, values } = automation
  const folder = diskFolderOf(automation)
  const filesFolder = folder && folderOf(automation).path('files')
  const choices: Partial<RunProgramOptions> = check
    ? { check, limit: CHECK_LIMIT, dry: { kept: (read, args) => keptAnswer(run, read, args) } }
    : backlog
      ? { hold: { notify: BACKLOG_HOLD } }
      : {}
  return language(e).run(files[PROGRAM] ?? '', {
    ...languageOptions(),
    caller: {
      space: present({ id: 'inbox', folder: filesFolder }),
      automation: { id, name },
      run,
    },
    ...(folder && { folder }),
    files,
    input: {
      ...(fields ? { item: fields } : { items: [] }),
      trigger: { event: event ?? null },
      at: e.store.now(),
    },
    values,
    revision: revision ?? 0,
    outlets: outletsOf(automation, { run, item }),
    ...choices,
  })
}

/** Reads of what the Inbox kept are answered in a check run; any other is held back. */
async function keptAnswer(run: string, name: string, args: Record<string, unknown>) {
  if (!KEPT_READS.includes(name)) return undefined
  const card = await inbox().e.dispatch(name, args, { origin: 'app', app: 'inbox', run })
  return dataOf(card, card.run !== run)
}

/** Its calls go to the account that the message came to. */
function inAccountOf<T>(item: InboxItem | undefined, work: () => T): T {
  return item?.account ? inAccounts({ [connectorOf(item.service)]: item.account }, work) : work()
}

/** A sender may call themselves and their chat whatever they like. */
function placeWords(item: InboxItem) {
  const place = item.place && ` in ${line(item.place, MOST_NAME)}`
  return `${line(whoOf(item), MOST_NAME)}’s message${place}`
}

/** An automation that was removed meanwhile gets no folder again. */
function keepRun(automation: InboxAutomation, run: AutomationRun) {
  if (!isThere(automation.id)) return
  writeRun(folderOf(automation), run)
  changedAutomation(automation.id)
}

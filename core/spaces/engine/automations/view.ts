import { basename } from 'node:path'
import { count, line, present, problemOf } from '#packages/contracts'
import {
  type CompiledProgram,
  changesOf,
  checked,
  countRuns,
  cutOffOf,
  type GateLook,
  goingRun,
  goingTurn,
  languageOf,
  lastOf,
  PROGRAM,
  type ProgramTrigger,
  problemsLine,
  remembered,
  shownHash,
} from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import type { FormParam, WorkingFiles } from '#packages/workflow'
import { spaces } from '../bound.ts'
import { threadOpen } from '../places.ts'
import type { AutomationValues, AutomationView, TriggerView } from '../types.ts'
import { isArmed, nextStart } from './arm.ts'
import { callsOf } from './called-owners.ts'
import { compiledFor } from './compile.ts'
import { gate } from './gate.ts'
import { host } from './host.ts'
import { findRecord, recordsOf } from './records.ts'
import { triggerWords } from './trigger.ts'

const MOST_ABOUT = 160

export function automationOf(looked: GateLook<SpaceAutomation>): AutomationView {
  const { rec: record, files, gate: state } = looked
  const { id, space, name, title, about, approved, approvedAt, paused, values } = record
  const program = files[PROGRAM]
  const compiled = compiledFor(program)
  const programTrigger = compiled?.ok ? compiled.trigger : null
  const trigger = state === 'new' ? programTrigger : record.trigger
  const on = isArmed(record)
  const before = approvedFiles(looked)
  const changes = changesOf(before ?? {}, files)
  const home = spaces().files.automations.home(record)
  const calls = callsOf(program ?? '')
  const needs = paramsOf(compiled).flatMap(({ name: param, fallback }) =>
    fallback === null && !Object.hasOwn(values, param) ? param : [],
  )
  const [firstLine = ''] = compiled?.ok ? compiled.summary.split('\n') : []
  const last = lastOf(spaces().e, home)
  const cutOff = cutOffOf(host(), record)

  return present<AutomationView>({
    name,
    title,
    about: about || line(firstLine, MOST_ABOUT),
    gate: state,
    hash: shownHash(looked),
    state: stateWords(looked),
    paused,
    approved,
    approvedAt,
    changes: changesSince(looked),
    diff: {
      added: changes.reduce((sum, { added }) => sum + added, 0),
      removed: changes.reduce((sum, { removed }) => sum + removed, 0),
    },
    trigger: triggerView(space, trigger, on),
    changedTrigger:
      state === 'not-approved' && compiled?.ok && !isSame(programTrigger, record.trigger)
        ? triggerView(space, programTrigger, false)
        : undefined,
    uses: Object.keys(files).map((path) => ({
      path,
      title: path === PROGRAM ? 'The program' : basename(path),
      language: languageOf(path),
      changed: before?.[path] !== files[path],
      made: before?.[path] === undefined,
    })),
    calls: calls.length > 0 ? calls : undefined,
    keeps: keepsOf(record),
    remembers: remembered(home),
    runs: countRuns(record),
    running: goingRun(id) !== undefined,
    atWork: goingTurn(id) !== undefined,
    problems: compiled && !compiled.ok ? problemsLine(checked(compiled)).split('\n') : undefined,
    when: trigger && triggerWords(space, trigger),
    on,
    vetted: state === 'approved',
    revision: approved ?? 0,
    needs: needs.length > 0 ? needs : undefined,
    next: on ? nextStart(record) : undefined,
    last: last && { at: last.at, ended: last.state, trial: false, run: last.run },
    amber: last?.state === 'failed' || cutOff !== undefined,
    cutOff,
  })
}

/**
 * Those that aren’t in the trash, by name; none while the space’s folder is away. One whose folder
 * is in disorder hides no other.
 */
export function automationsOf(space: string): AutomationView[] {
  if (spaces().files.isAway(space)) return []
  return recordsOf(space).flatMap((record) => {
    try {
      return automationOf(gate().look(record))
    } catch (error) {
      spaces().e.log(`spaces: “${record.title}” can’t be shown`, problemOf(error))
      return []
    }
  })
}

export function valuesOf(space: string, name: string): AutomationValues {
  const { rec, files } = gate().look(findRecord(space, name))
  return { params: paramsOf(compiledFor(files[PROGRAM])), values: rec.values }
}

function paramsOf(compiled: CompiledProgram | undefined): FormParam[] {
  if (!compiled?.ok) return []
  const { uses, optional = [] } = compiled
  return uses.params.map((name) => ({
    name,
    description: name,
    list: false,
    fallback: optional.includes(name) ? '' : null,
    type: 'string',
  }))
}

/** The working files as they were approved; undefined when they never were. */
export function approvedFiles({
  revision,
}: Pick<GateLook<SpaceAutomation>, 'revision'>): WorkingFiles | undefined {
  return revision && { ...revision.scripts, [PROGRAM]: revision.program }
}

function stateWords(looked: GateLook<SpaceAutomation>): string {
  const { rec, gate: state } = looked
  if (state === 'new') return 'New: never approved'
  if (state === 'approved')
    return `${rec.paused ? 'Paused' : 'Approved'} · revision ${rec.approved}`
  return `Not approved · ${count(changesSince(looked), 'change')} since revision ${rec.approved}`
}

function changesSince({ rec, gate: state }: GateLook<SpaceAutomation>): number {
  if (state === 'approved') return 0
  return state === 'new' ? rec.changes : Math.max(1, rec.changes)
}

function triggerView(
  space: string,
  trigger: ProgramTrigger | null,
  armed: boolean,
): TriggerView | null {
  if (!trigger) return null
  const { source, every, webhook } = trigger
  const words = triggerWords(space, trigger)
  return present<TriggerView>({ source, every, webhook, words, armed, soon: webhook })
}

function isSame(one: ProgramTrigger | null, other: ProgramTrigger | null): boolean {
  const plain = ({ source, every, webhook }: ProgramTrigger) => [source, every, webhook]
  return JSON.stringify(one && plain(one)) === JSON.stringify(other && plain(other))
}

/** The results that it kept in its space. */
function keepsOf({ space, name }: SpaceAutomation): number {
  const place = `${threadOpen(space, name)}/`
  return spaces()
    .core.sources.list(space)
    .filter(({ kind, by, ref }) => kind === 'kept' && (by === name || ref.startsWith(place))).length
}

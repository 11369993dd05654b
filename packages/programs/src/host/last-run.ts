import type { Engine } from '#packages/engine'
import type { Files } from '#packages/store'
import { lastRunIn, runOf } from '../folder/runs.ts'
import type { LastRun } from '../types.ts'
import type { AutomationHost, AutomationRecord } from './automation-host.ts'

/** The last run of an automation as a list shows it. */
export interface LastOf {
  /** When it ended; when it began, while it goes. */
  at: number
  /** "unfinished" when the engine ended while it ran. */
  state: LastRun['state'] | 'unfinished'
  run: string
}

/** A run that was cut off, which the person hasn’t seen yet. It isn’t done again. */
export interface CutOffRun {
  run: string
  at: number
  line: string
}

/** Tries left out; undefined when it never ran. */
export function lastOf({ runs }: Pick<Engine, 'runs'>, folder: Files): LastOf | undefined {
  const last = lastRunIn(folder)
  if (!last) return undefined
  const run = runs.get(last.id)
  // Its file still says so when the engine ended while it ran.
  const isCutOff = last.state === 'running' && (!run || runs.isEnded(run))
  const state = isCutOff ? 'unfinished' : last.state
  return { at: last.finished ?? last.started, state, run: last.id }
}

/** At the start: notes on the automation the run that the engine’s end cut off. */
export function noteCutOff<Rec extends AutomationRecord>(
  { e, folder, put }: AutomationHost<Rec>,
  record: Rec,
): Rec {
  const last = lastOf(e, folder(record))
  if (last?.state !== 'unfinished' || record.cutOff?.run === last.run) return record
  return put({ ...record, cutOff: { run: last.run } })
}

/** What its row says until the person has opened the automation, also when later runs went well. */
export function cutOffOf<Rec extends AutomationRecord>(
  { folder }: Pick<AutomationHost<Rec>, 'folder'>,
  record: Rec,
): CutOffRun | undefined {
  const { cutOff } = record
  if (!cutOff || cutOff.seen) return undefined
  const run = runOf(folder(record), cutOff.run)
  const line = `It was cut off${run?.start ? ` ${run.start}` : ''}, and isn’t done again.`
  return run && { run: run.id, at: run.started, line }
}

/** The person opened the automation: its row has nothing left to tell. */
export function seeCutOff<Rec extends AutomationRecord>(
  { put, changed }: AutomationHost<Rec>,
  record: Rec,
): void {
  const { cutOff } = record
  if (!cutOff || cutOff.seen) return
  // It stays noted, or the next start would find it again.
  changed(put({ ...record, cutOff: { ...cutOff, seen: true } }))
}

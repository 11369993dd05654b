import type { Engine } from '#packages/engine'
import type { Files } from '#packages/store'
import type { ProgramRecord } from '#packages/workflow'
import type { Gate } from '../types.ts'
import type { DecidedParts } from './decided-parts.ts'

/** An automation as its app keeps it. */
export interface AutomationRecord extends ProgramRecord {
  /** Its folder’s. */
  name: string
}

/**
 * What an app that keeps automations hands in, once for each engine: everything here leans on it.
 * What its runs are given, and what its maker is told, it hands in with each run and turn.
 */
export interface AutomationHost<Rec extends AutomationRecord = AutomationRecord> {
  e: Engine
  /** The app’s id. */
  app: string
  /** The function that its runs name. */
  fn: string
  /** Aborted when the engine closes: from then on nothing can be written. */
  closed: AbortSignal
  /** The home lies in memory: programs have no folder that they or a maker could read in. */
  memory: boolean
  /** As it is now; undefined once it is gone or in the trash. */
  find(id: string): Rec | undefined
  put(record: Rec): Rec
  folder(record: Rec): Files
  gate(): Gate<Rec>
  decided: DecidedParts<Rec>
  /** Tells the window. */
  changed(record: Rec): void
}

/** The automation’s folder on the disk; undefined for a home in memory. */
export function diskFolder<Rec extends AutomationRecord>(
  { memory, folder }: Pick<AutomationHost<Rec>, 'memory' | 'folder'>,
  record: Rec,
): Files | undefined {
  return memory ? undefined : folder(record)
}

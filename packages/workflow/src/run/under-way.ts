import type { WorkingFiles } from '../working-files.ts'
import type { ItemPath } from './item-path.ts'
import type { RunMemory } from './run-memory.ts'
import type { RunPlan } from './settling/plan.ts'
import type { Records } from './settling/records.ts'
import type { Results } from './settling/results.ts'
import type { CodeSteps, GraphRunOptions, HeldBack, TraceLine, ValueScope } from './types.ts'

/** How a step or a loop ended at one item. */
export type Settled = 'done' | 'failed' | 'refused' | 'skipped' | 'held'

/** One run under way. Nothing of it outlives the call that began it. */
export interface RunUnderWay {
  options: GraphRunOptions
  /** A check run holds back what changes something, a dry one also what asks, reads or runs. */
  way: 'real' | 'check' | 'dry'
  plan: RunPlan
  /** Defaults included. */
  params: Record<string, unknown>
  results: Results
  /** What loops go over, by their keys. */
  lists: Map<string, readonly unknown[]>
  /** The steps that its loops begin, for all their items. */
  looped: number
  records: Records
  /** How many steps do their work at this moment, others than those that wait for them. */
  performing: number
  held: HeldBack[]
  memory: RunMemory
  /** Absent when no step needs it. */
  code: CodeSteps | undefined
  /** Runs a script once there is room for its process: a loop may have thousands. */
  inRoom<Result>(script: () => Promise<Result>): Promise<Result>
  /** Does a step that costs once few others do: they may spend more than the run’s limit. */
  paying<Result>(step: () => Promise<Result>): Promise<Result>
  /** Makes what a step sends, and sends it, once there is room for its letters. */
  sending<Sent, Result>(make: () => Sent, send: (made: Sent) => Promise<Result>): Promise<Result>
  /** The working files that it began with. */
  files: WorkingFiles
  /** What went wrong that is no step’s doing; it stops the run. */
  faults: unknown[]
  now(): number
  stopped(): boolean
  trace(line: TraceLine): void
  /** Begins a step or a loop at one item at the first ask; every ask hears the same end. */
  settle(id: string, path: ItemPath): Promise<Settled>
  /** Waits until a step or an item may go on, so that others have the engine’s loop too. */
  turn(): Promise<void>
}

/** A step that is being performed at one item. */
export interface Step {
  run: RunUnderWay
  scope: ValueScope
  path: ItemPath
  /** Counts money as it is spent, so that a step which fails later still tells it. */
  spend(dollars: number): void
}

export const STOPPED = 'the run was stopped'

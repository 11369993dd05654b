import type { Origin, StepState, ThingRef } from '#packages/contracts'

/* What the parts of Logs hand each other and the window. Times are milliseconds, money US dollars. */

/** A run that was made by running another again. */
export interface AgainRow {
  id: string
  /** The run that it was made from. */
  of: string
  at: number
  /** Who asked for it. */
  by: Origin
}

export const RESULTS = ['working', 'waiting', 'worked', 'failed', 'stopped'] as const
export type Result = (typeof RESULTS)[number]

export type RunCost =
  | { kind: 'charged'; usd: number }
  | { kind: 'plan' }
  | { kind: 'estimate'; usd: number }
  | { kind: 'unknown' }

/** A run as Logs lists it. */
export interface LogsRun {
  id: string
  app: string
  at: number
  what: string
  model?: { name: string; logo?: string }
  /** Whole seconds, until now while it is open. */
  took?: number
  cost: RunCost
  result: Result
  parent?: string
  /** How many runs lie under it. */
  under?: number
  /** The device it was started from. */
  from?: string
  /** Its own charge, where `cost` is the sum of all under it. */
  own?: number
}

/** Who started a run. */
export type RunBy =
  | { kind: 'you' }
  | { kind: 'chat'; run?: string }
  | { kind: 'device'; name: string }
  | { kind: 'schedule' }
  | { kind: 'app'; app: string; run?: string }

export interface LogsStep {
  text: string
  app?: string
  logo?: string
  state: StepState
  detail?: string
  secs?: number
}

/** Things of one kind and app that a run made; `name` when they share one title. */
export interface MadeGroup {
  kind: string
  n: number
  name?: string
  app: string
}

/** One run, opened. */
export interface RunDetail {
  run: LogsRun
  by: RunBy
  steps: LogsStep[]
  made: MadeGroup[]
  /** What it was thought to cost, beside what it did. */
  estimate?: number
  failure?: { line: string; fix?: string; technical?: string }
  interrupted?: { line: string; again: boolean }
  /** It has ended, and its call can be made again from here. */
  repeats?: true
  asks?: true
  seen?: boolean
  /** The newest run made from this one. */
  retried?: string
  where: ThingRef
  parent?: LogsRun
  kids?: (LogsRun & { depth: number })[]
  /** Where the window shows the automation that ran. */
  automation?: string
  /** The id of the chat that it belongs to. */
  chat?: string
}

export interface LogsList {
  scope: 'today' | 'yesterday' | 'week' | 'search'
  from: number
  now: number
  runs: LogsRun[]
}

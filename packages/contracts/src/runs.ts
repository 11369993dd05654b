import type { Card, Named, Origin } from './calls.ts'
import type { Problem } from './errors.ts'
import type { ThingRef } from './things.ts'

export type OpenRunState = 'working' | 'waiting'
export type EndedRunState = 'worked' | 'failed' | 'stopped' | 'interrupted'
export type RunState = OpenRunState | EndedRunState

/** The record of one piece of work. Times are milliseconds since the epoch, money US dollars. */
export interface Run {
  id: string
  state: RunState
  started: number
  /** Present exactly while the run is in an ended state. */
  ended?: number
  app: string
  function: string
  origin: Origin
  device?: Named
  /** One line that says what the run does. */
  what: string
  /** The validated input of the call; absent for work that no function opened. */
  input?: unknown
  /** The account of its connector that the call held, kept so that a call made again names it. */
  account?: string
  reason?: string
  parent?: string
  chat?: string
  /** Where its caller stood, and so where a call made again stands. */
  space?: { id: string; folder: string }
  rule?: { id: string; revision: string | number }
  /** Where the window shows the automation that ran. */
  opens?: string
  made: ThingRef[]
  estimate?: number
  cost?: number
  /** The part of `cost` that others than `provider` charged, by their names. */
  elsewhere?: Record<string, number>
  /** The work ran on a plan that the person pays for anyway. */
  plan?: boolean
  provider?: string
  model?: string | { id: string; name: string; logo?: string }
  job?: BackgroundJob
  error?: Problem
  /** The person has opened the failure. */
  seen?: boolean
  [more: string]: unknown
}

export type StepState = 'doing' | 'done' | 'failed' | 'waiting'

export interface RunStep {
  id: string
  run: string
  at: number
  text: string
  state: StepState
  /** A second line, such as a download’s progress. */
  detail?: string
  [more: string]: unknown
}

/** A tool call of an agent’s turn that failed, kept whole for Logs. */
export interface CallFailure {
  id: string
  at: number
  run: string
  chat?: string
  app?: string
  /** The function called. */
  fn?: string
  tool?: string
  /** The arguments as JSON text; where the function’s `secret` gives a text, that text. */
  input?: string
  error?: string
  model?: string
  effort?: string
  /** Whether the turn got round the failure. */
  got?: boolean
  [more: string]: unknown
}

/** Whom a background job is for. */
export interface JobOwner {
  agent?: string
  session?: string
  chat?: string
  run?: string
  app?: string
}

/** How a background job ended. */
export interface JobEnd {
  state: EndedRunState
  summary?: string
  error?: Problem
  /** The program’s exit code; null when it isn’t known. */
  exit?: number | null
  lines?: string[]
}

export interface KeptEnd extends JobEnd {
  /** Whole seconds that the run took. */
  secs: number
  /** The head line: how it ended, in one line. */
  head: string
}

/** A run’s `job` field: the background job that this run is. */
export interface BackgroundJob {
  owner: JobOwner
  words: string
  card?: Card
  end?: KeptEnd
  /** When the owner’s agent took the wake, or false when it didn’t. */
  woke?: number | false
  missed?: string
}

/** What a job’s end hands to its owner’s agent. */
export interface Wake {
  job: string
  fn: string
  words: string
  owner: JobOwner
  end: KeptEnd
  card?: Card
  head: string
  text: string
}

/** A background job as a peek shows it. */
export interface JobView {
  job: string
  function: string
  words: string
  state: RunState
  secs: number
  steps: string[]
  lines?: string[]
  /** The end’s head line. */
  ended?: string
  result?: { summary: string; error?: string; data?: unknown }
}

import type { ThingRef } from '#packages/contracts'
import type { UserEntry, WakeEntry } from '#packages/sessions'
import type { ChatEntryOf } from './record.ts'

/** Carries what is said while a turn works into that turn. Made by its caller, for one turn. */
export interface SteeringHandle {
  /** The person’s words. False for blanks, and once the turn has closed it or was refused. */
  steer(text: string, files?: string[], shown?: string): boolean
  /** Work that was handed off came back. */
  wake(text: string, shown?: string): boolean
  /** False once the turn has closed it. */
  readonly live: boolean
}

export type SaidEntry = ChatEntryOf<(UserEntry | WakeEntry)['kind']>

/** Writes one steer into the session, marked as waiting; undefined when that is gone. */
export type WriteSteer = (
  text: string,
  files: string[],
  shown: string | undefined,
  wake: boolean,
) => SaidEntry | undefined

/** A turn’s side of its steering handle. */
export interface OpenSteering {
  /** Every waiting entry, oldest first; with `which`, only the first that it picks. */
  take(which?: (entry: SaidEntry) => boolean): SaidEntry[]
  waits(): boolean
  /** Closes the handle for good; the entries never read. */
  close(): SaidEntry[]
}

export type StageState = 'working' | 'done' | 'stopped' | 'failed'

export interface StageStep {
  text: string
  state: 'doing' | 'done' | 'failed'
}

/** Who works on a turn, as a screen shows it. */
export interface StageWorker {
  runner: 'builtin' | 'helper'
  name: string
  /** A helper works on the person’s plan. */
  plan: boolean
  /** In words. */
  price?: string
}

/** A turn as it stands, held in memory by its run. */
export interface Stage {
  agent: string
  run: string
  who: StageWorker
  calls: { made: number }
  state: StageState
  steps: StageStep[]
  made: ThingRef[]
  /** US dollars. */
  cost: number
  /** What it is doing at this moment, in words. */
  now?: string
  next?: string
  /** What listeners know of it: a design’s pages, a Lab card. */
  extra?: Record<string, unknown>
  /** The words that the turn ended on. */
  result?: string
  /** A place in the window. */
  open?: string
}

/**
 * Hears each change as a copy. `set.extra` merges into the live stage’s `extra` without
 * telling anyone again.
 */
export type OnStage = (stage: Stage, set: { extra(more: Record<string, unknown>): void }) => void

/** Every operation tells the listener. */
export interface StageHandle {
  /** The live one. */
  readonly stage: Stage
  now(words: string): void
  next(words: string): void
  /** `doing` unless told otherwise. */
  step(text: string, state?: StageStep['state']): StageStep
  update(step: StageStep, patch: Partial<StageStep>): void
  made(ref: ThingRef): void
  /** Adds US dollars. */
  cost(usd: number): void
  /** Sets the number of calls made. */
  calls(made: number): void
  extra(more: Record<string, unknown>): void
  end(state: Exclude<StageState, 'working'>, result?: string, open?: string): void
}

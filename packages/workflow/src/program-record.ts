import type { TriggerEvent } from './graph.ts'

/** A program that a person approves, as its app keeps it; the app adds fields of its own. */
export interface ProgramRecord {
  /** Unique among all programs of the engine. */
  id: string
  title: string
  about: string
  /** The approved revision. */
  approved: number | null
  approvedAt?: number
  trigger: ProgramTrigger | null
  /** Changes counted since the last approval. */
  changes: number
  /** The hash of the working files at the last counted look. */
  seen?: string
  values: Record<string, unknown>
  paused: boolean
  /** The maker agent’s session. */
  session?: string
  /** The last run that the engine’s end cut off; `seen` once the person opened the automation. */
  cutOff?: { run: string; seen?: true }
  trashed?: number
}

/** What starts a run, in plain fields; with none of them it runs by hand only, which is null. */
export interface ProgramTrigger {
  source?: string | string[]
  /** As written: "15m", "1d 08:00". */
  every?: string
  webhook?: true
  inbox?: { from?: string[]; since: string }
  event?: TriggerEvent
  /** With several events all of them, in the program’s order; `event` is the first. */
  events?: TriggerEvent[]
}

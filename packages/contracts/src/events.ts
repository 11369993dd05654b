/**
 * What changed, never the changed data: a receiver reads the state again. Only `talk` brings its
 * data, which is kept nowhere. Emitters build the fields in this order, so that the same change
 * told twice merges into one.
 */
export type EngineEvent =
  | { kind: 'signals' }
  | { kind: 'setup' }
  | { kind: 'app'; app: string; what: string; id?: string; [more: string]: unknown }
  | { kind: 'ask'; id: string; app: string }
  | { kind: 'run'; id: string; app: string; chat?: string }
  | { kind: 'step'; run: string; app: string }
  | { kind: 'thing'; id: string; app: string }
  | { kind: 'task'; id: string; app: string }
  | { kind: 'job'; id: string; app: string }
  | { kind: 'talk'; talk: TalkEntry[] }

/** One thing that passed between this computer and its linked devices. */
export interface TalkEntry {
  kind: string
  /** A device’s id, or "mac" for this computer. */
  from: string
  to: string[]
  [more: string]: unknown
}

export interface EventBatch {
  /** When the batch was made, in milliseconds since the epoch. */
  at: number
  /** Each distinct event once, in the order in which it was first emitted. */
  events: EngineEvent[]
}

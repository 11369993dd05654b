import type { Ask, DeviceSystem, Task, ThreadKind, WorkForm } from '#packages/contracts'

/** This computer as phones see it. */
export interface ThisComputer {
  id: string
  name: string
  form?: WorkForm
  system?: DeviceSystem
}

/** One session of an agent, as a phone lists it. */
export interface ThreadRow {
  /** The session’s id. */
  id: string
  kind: ThreadKind
  app: string
  title: string
  state: 'waiting' | 'working' | 'failed' | 'done' | 'idle'
  line: string
  at: number
  mac: ThisComputer | null
  /** The name of the space that it belongs to. */
  space?: string
  /** A phone may say something in it. */
  canSay: boolean
  /** The name of the device that its first words came from. */
  from?: string
}

export interface ThreadList {
  threads: ThreadRow[]
  counts: { all: number; waiting: number; working: number }
  at: number
}

export interface ThreadView {
  thread: ThreadRow
  turns: ThreadTurn[]
  /** How many older turns were left out. */
  earlier: number
  at: number
}

/** One turn of a thread: said by the person, or by this computer. */
export type ThreadTurn = { id: string; at: number; by: 'you' | 'mac' } & (
  | { text: string; from?: string; device?: string; steer?: { step?: number; next?: true } }
  | { picture: { ref: string; alt: string } }
  | { file: { ref: string; name: string; size: number | null } }
  | { steps: ThreadStep[]; fold: string }
  | { change: { files: number; plus: number; minus: number; line: string } }
  | { card: { line: string; state: 'done' | 'failed'; made: string[] } }
  | { work: ThreadWork }
  | { ask: ThreadAsk }
  | {
      end: { words: 'Worked' | 'Failed' | 'Stopped'; took: string; cost: string | null }
    }
)

export interface ThreadStep {
  text: string
  state: 'doing' | 'done' | 'failed'
  detail?: string
}

export interface ThreadWork {
  /** The task’s id. */
  task: string
  app: string
  title: string
  state: Task['state']
  card: unknown
  still?: { ref: string; alt: string }
  canStop: boolean
}

export interface ThreadAnswer {
  value: string
  label: string
  kind?: string
}

export interface ThreadAsk {
  id: string
  text: string
  detail?: string
  options: ThreadAnswer[]
  answered?: { by: string; device?: string; choice: string; at?: number }
  /** Only this computer may answer it. */
  onDevice?: true
  /** A job that waits to be started, with its price in US dollars. */
  start?: true
  sub?: string
  cost?: number
}

/** What a phone opens on. */
export interface TodayView {
  asks: TodayAsk[]
  needs: never[]
  /** This computer alone. */
  macs: (Partial<ThisComputer> & {
    on: true
    line: string
    working: number
    waiting: number
    also?: string[]
  })[]
  /** When the Inbox last looked. */
  lastLook: number | null
  at: number
}

export interface TodayAsk {
  id: string
  app: string
  who?: Ask['who']
  line: string
  sub?: string
  detail?: string
  cost?: string
  options: ThreadAnswer[]
  at: number
  thread?: { id: string; title: string; kind: string }
  onDevice?: true
  start?: true
}

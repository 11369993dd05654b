import type { ThingRef } from '#packages/contracts'
import type { ViewStep } from '../view/story.ts'

export type WorkState = 'working' | 'done' | 'failed' | 'stopped'

export interface WorkButton {
  key: string
  label: string
  price?: string
}

export interface FixButton extends WorkButton {
  /** The first one. */
  main?: true
  url?: string
  open?: string
}

/** An app’s own picture of its work. */
export interface WorkStage {
  app: string
  [more: string]: unknown
}

/** What the work handed back. */
export interface WorkEnd {
  said: string
  changed: string[]
  needs?: string
  opens: { thing: string; title: string; link: string }[]
  picture?: { src: string; alt: string; title: string }
}

/** Work that another app does for a chat, as the chat shows it. */
export interface WorkCard {
  /** The task’s, else the run’s. */
  id: string
  app: string
  title: string
  state: WorkState
  /** For the person. */
  waiting?: true
  /** Only while it works, as `next`. */
  now?: string
  next?: string
  started: number
  secs: number
  /** US dollars. */
  cost?: number
  steps: ViewStep[]
  /** Thing ids. */
  made: string[]
  open?: string
  size?: string
  by?: { name: string; logo?: string; tier: string }
  stage?: WorkStage
  sofar?: { mark: string | number; text: string }
  result?: string
  /** Why it failed, or how it ended. */
  line?: string
  quote?: { who: string; text: string; meta?: string }
  fix?: FixButton[]
  acts?: WorkButton[]
  ended?: string
  end?: WorkEnd
  on?: unknown
  waitsFor?: unknown
  /** It ended before the person wrote again. */
  folded?: true
  /** The summary of the story that it stands for. */
  told?: string
}

/** What a button does: says words as the person’s, or presses a function. */
export type WorkHow =
  { say: string } | { call: string; input: Record<string, unknown>; words: string }

export interface BuiltWork {
  work: WorkCard
  /** By button key. */
  hows: Record<string, WorkHow>
  stop(): Promise<void>
  run?: string
  ended?: number
  refs: ThingRef[]
  /** The work has ended: the card stays as it is for the engine’s life. */
  kept?: true
}

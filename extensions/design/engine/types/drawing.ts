import type { Effort } from '#packages/contracts'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { Reference } from './project.ts'
import type { DrawnBy } from './rows.ts'

/** What a request may change. */
export interface DrawScope {
  kind: 'project' | 'screen' | 'component' | 'colours' | 'content' | 'picture'
  /** The screen’s id, the component’s name or the reference’s id. */
  target?: string
  /** Only of colours. */
  theme?: 'dark'
}

export interface DrawAsk {
  scope: DrawScope
  /** In the person’s words. */
  request: string
  /** Of a new screen. */
  name?: string
  /** The target on screen when the person asked. */
  on?: TargetId
  /** Targets to add to the design. */
  add?: TargetId[]
  /** Files copied into the design for the drawer. */
  attached?: string[]
  comments?: { n: number; text: string; near?: string }[]
  /** Pictures in the folder to draw from. */
  see?: string[]
  /** The only target of a new screen. */
  device?: TargetId
  /** Which of several that are drawn side by side. */
  option?: { k: number; of: number }
  /** Targets that are new to a design with screens. */
  added?: TargetId[]
  /** What the design is about. Looked up when absent; null when it is about nothing. */
  subject?: Subject | null
}

/** What a design is about, as its drawer is told. */
export interface Subject {
  folder?: string
  name?: string
  line?: string
  /** All but links have a path when it is known. */
  refs: (Reference & { name: string; path?: string })[]
}

/** Everything that a draw is started from; a job keeps it over a restart. */
export interface DrawOrder {
  op: 'request' | 'options' | 'svg'
  project: string
  ask: DrawAsk
  by: DrawnBy
  model: string
  effort?: Effort
  /** Who draws, as the person sees it: "Claude Code on your plan". */
  words: string
  /** How many options or variations. */
  n?: number
  svg?: SvgAsked
}

export interface SvgAsked {
  /** The variation to start from, by file or name. */
  from?: string
  as?: 'words' | 'variations' | 'change' | 'more'
  /** A candidate to draw once more. */
  again?: { ask: string; candidate: string }
}

/** Who draws, and for which run. */
export interface DrawWork {
  by: DrawnBy
  model: string
  effort?: Effort
  run?: string
  signal?: AbortSignal
}

export type StepState = 'doing' | 'done' | 'failed'

/** Hears a draw’s steps; `own` marks the drawer’s words, which are no steps of the run. */
export type OnStep = (text: string, state: StepState, own: boolean) => void

export interface Drawn {
  /** Paths from the folder: added, changed or removed. */
  changed: string[]
  /** The drawer’s last words. */
  said: string
  /** US dollars. */
  usd: number
  /** The coding helper’s own session. */
  session?: string
  /** Ids of the screens that the change reaches. */
  screens: string[]
  /** The turn under which the folder as it was is kept, for the caller to let go. */
  kept: string
  /** Nothing changed: why the request needs more than its scope. */
  wider?: string
  /** Nothing changed: the request was answered in words. */
  answer?: string
}

/** Why a design’s last draw failed, with the button to offer. */
export interface DrawFailure {
  line: string
  quote?: string
  say?: string
  fix:
    | { label: 'Open Spending'; act: 'settings' }
    | { label: 'Draw it with Built-in'; act: 'builtin' }
    | { label: 'Ask again'; act: 'retry' }
  at: number
  request: string
  scope: DrawScope
  /** The targets that it was to add. */
  add?: TargetId[]
}

import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { StepState } from './drawing.ts'

/** What a chat’s card shows of a design while a task draws it. */
export interface DesignWork {
  task: string
  project: string
  name: string
  /** A place in the window. */
  open?: string
  options?: WorkOption[]
  target: TargetId
  targets: TargetId[]
  pages: WorkPage[]
  /** The name of the page drawn next. */
  next?: string
  by?: TaskDrawer
  /** The first drawn page, as a live one. */
  live?: { src: string; page: string }
  note?: string
  steps: { text: string; state: StepState }[]
  error?: { line: string; quote?: { who: string; text: string }; fix: FixButton[] }
}

export interface WorkPage {
  name: string
  state: 'drawn' | 'failed' | 'drawing' | 'next' | 'waiting'
  picture?: string
  version?: number
  size: { w: number; h: number }
  /** Why it failed. */
  word?: string
  /** 0 to 1, and seconds; only of the page being drawn. */
  progress?: number
  left?: number
}

export interface WorkOption {
  option: string
  k: number
  of: number
  line: string
  name?: string
  picture?: string
  size: { w: number; h: number }
  error?: string
}

export interface TaskDrawer {
  name: string
  logo?: string
  tier: 'on your plan' | 'free' | 'paid'
}

/** A button that calls a function, or opens a place in the window. */
export type FixButton = { label: string } & (
  | { call: string; input: Record<string, unknown> }
  | { open: string }
)

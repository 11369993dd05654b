import type { Effort } from '#packages/contracts'
import type { Worker } from '#packages/models'
import type { DrawnBy } from './rows.ts'

/** Who draws one call of a function. */
export interface WhoDraws {
  w: Worker
  by: DrawnBy
  /** A helper’s model, or the id of a library run. */
  model: string
  effort?: Effort
  /** "Claude Code on your plan". */
  words: string
}

/** What the person can pick from, in the order shown. */
export interface WhoChoices {
  groups: ChoiceGroup[]
  default: { by: DrawnBy; model: string } | null
}

export interface ChoiceGroup {
  id: 'plan' | 'paid' | 'free' | 'svg'
  label: string
  badge?: string
  /** Only on the plan. */
  helpers?: HelperEntry[]
  rows: ChoiceRow[]
}

export interface HelperEntry {
  id: Exclude<DrawnBy, 'builtin'>
  name: string
  account: string
  state: 'ready' | 'signed_out' | 'not_installed'
  line: string
}

export interface ChoiceRow {
  by: DrawnBy
  model: string
  name: string
  logo?: string
  tier: 'subscription' | 'paid' | 'free'
  /** In words. */
  price: string
  /** The label of the picker’s pill. */
  pill: string
  provider: string
  line?: string
  /** Why it can’t draw now. */
  off?: string
  default?: true
}

/** The picker’s present choice; without a model when nothing can draw. */
export interface WhoPick {
  drawnBy: DrawnBy
  model: string
}

/** A model of the library that may draw screens. */
export interface WriterRow {
  /** The id of its run. */
  id: string
  name: string
  logo?: string
  tier: 'usual' | 'best' | 'quick'
  /** US dollars a page; null when the price can’t be told. */
  perPage: number | null
  pay: 'paid' | 'free'
  provider: string
}

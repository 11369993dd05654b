import type { Engine } from '#packages/engine'
import type { Table } from '#packages/store'
import type { Conversion } from './conversion.ts'

/** What the rooms of Convert share of one engine. */
export interface ConvertState {
  e: Engine
  conversions: Table<Conversion>
  /** “Your work › Convert”. */
  folder: string
  cache: string
  /** Aborted at the engine’s close: after it no table is touched. */
  closed: AbortSignal
}

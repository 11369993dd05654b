import type { Engine } from '#packages/engine'
import type { Files, KeyedJson, Table } from '#packages/store'
import type { ThreedModel } from './model.ts'

/** What the rooms of 3D share of one engine. */
export interface ThreedState {
  e: Engine
  /** The 3D folder in the person’s work. */
  files: Files
  /** Each put writes the model’s `model.json` too, each `del` removes it. */
  rows: Table<ThreedModel>
  /** `missing`: Runware ids that the account lacks. `tier`: the one pressed last. Models reads both. */
  state: KeyedJson
  /** The folder in the home’s cache. */
  cache: Files
  /** What stops each make that runs in this process, by its model’s id. */
  making: Map<string, AbortController>
  /** Aborted at the engine’s close, before any make is stopped: after it no record is written. */
  closed: AbortSignal
}

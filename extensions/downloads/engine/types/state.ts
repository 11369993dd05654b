import type { Engine } from '#packages/engine'
import type { Files, KeyedJson, Table } from '#packages/store'
import type { FollowRecord } from './follow.ts'
import type { DownloadRecord } from './record.ts'

/** What the rooms of Downloads share of one engine. */
export interface DownloadsState {
  e: Engine
  /** The Downloads folder in the person’s work. */
  files: Files
  /** Each put writes the record’s file too, each `del` removes it. */
  rows: Table<DownloadRecord>
  follows: Table<FollowRecord>
  /** Small things that outlast the engine. */
  state: KeyedJson
  /** The folder in the home’s cache. */
  cache: Files
  /** Aborted at the engine’s close: after it no table is touched. */
  closed: AbortSignal
}

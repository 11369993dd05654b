import type { LoadWhatsapp } from '#packages/contracts'
import type { Engine, EngineOptions, FlowMode, RunSql } from '#packages/engine'
import type { Keychain } from '#packages/store'

/** A recording, its replay, or a watched real run. */
export interface Flow {
  setting: FlowSetting
  /** Laid over the engine’s options. */
  engine: EngineOptions
  connect: FlowConnect
  made?(e: Engine): unknown
  /** Ends the flow and writes its report, at once. */
  stop(): unknown
}

export interface FlowSetting {
  mode: FlowMode
  dir: string
  name: string
}

/** What the connect code uses in place of its own. */
export interface FlowConnect {
  keychain?: Keychain
  env?: Record<string, string | undefined>
  open?(link: string): void
  sql?: RunSql
  /** The Google program’s path; null for none. */
  gog?: string | null
  whatsapp?: LoadWhatsapp
}

/** What is told of a flow at its end, and written to `TESSARY_FLOW_REPORT`. */
export interface FlowReport {
  mode: FlowMode
  flow: string
  /** What a replay was asked and the recording doesn’t hold. */
  misses: string[]
  /** Recorded calls that weren’t asked for. */
  unplayed: number
  /** Reads asked more often than recorded. */
  again?: number
  /** Dollars, by service. */
  cost?: Record<string, number>
  calls?: number
  /** Whether nothing was hand-written. */
  real?: boolean
  made?: { slack: SlackMessage }[]
  /** Turns of coding helpers. */
  helpers?: number
  hot?: string | null
  /** What each paid provider may still spend this month, in dollars. */
  held?: Record<string, number>
  /** What the fence refused. */
  refused: string[]
  /** Calls that went on at the end. */
  unfinished?: string[]
  /** For each account in the keychain the name of its key. */
  keychain: Record<string, string | null>
}

/** A message that was posted. */
export interface SlackMessage {
  channel: string
  ts: string
  text: string
  /** The name of the key that posted it. */
  key: string | null
}

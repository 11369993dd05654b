import type { Engine, EngineOptions, Programs } from '#packages/engine'
import type { Keychain } from '#packages/store/light.ts'
import type {
  AllowedAccounts,
  AskingPrograms,
  FlowConnect,
  FlowReport,
  FlowSeams,
  FlowSetting,
} from '../types/index.ts'
import type { BusyNote } from './busy-note.ts'
import type { FlowKeys } from './flow-keys.ts'

/** What all three modes begin with. */
export interface FlowStart {
  setting: FlowSetting
  home: string
  env: NodeJS.ProcessEnv
  seams: FlowSeams
  keys: FlowKeys
  busy: BusyNote
  accounts: AllowedAccounts
  /** Puts programs behind the fence, which notes what it refuses. */
  fence(programs: Programs, askAnyway?: boolean): AskingPrograms
  /** Where the demo mask is kept; this computer may have no such place. */
  maskKeychain?: Pick<Keychain, 'get'>
}

/** What a mode adds to what all flows have. */
export interface ModeFlow {
  engine: Pick<EngineOptions, 'programs' | 'sleep'>
  connect?: FlowConnect
  made?(e: Engine): void
  /** Puts the seams back, and tells what came of the flow. */
  stop(): Omit<FlowReport, 'mode' | 'refused' | 'keychain'>
}

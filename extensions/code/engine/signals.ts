import type { AppSignals } from '#packages/engine'
import { code } from './bound.ts'

export function signals(): AppSignals {
  return { busy: code().sessions.count("state = 'working'") }
}

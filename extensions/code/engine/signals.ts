import type { AppSignals } from '#packages/engine'
import { code } from './bound.ts'

/** The rail’s other marks must not fail with Code’s. */
export function signals(): AppSignals {
  try {
    return { busy: code().sessions.count("state = 'working'") }
  } catch {
    return {}
  }
}

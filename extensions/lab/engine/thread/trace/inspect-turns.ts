import { notBuilt } from '../../not-built.ts'
import type { InspectedTurn } from '../../types/trace.ts'

/** Every turn of a chat, the oldest first, without the long texts. */
export function inspectTurns(key: string): InspectedTurn[] {
  return notBuilt('turns for the inspector', key)
}

import { notBuilt } from '../../state/not-built.ts'
import type { MakingAsk } from '../types/ask.ts'
import type { MakingKind } from '../types/grid.ts'
import type { MakingInputFields } from '../types/options.ts'

/** A making function’s input as an ask. Throws 400 for what isn’t there. */
export function askedOf(kind: MakingKind, input: MakingInputFields): MakingAsk {
  return notBuilt('asks', kind, input)
}

import type { MakeContext } from '../types/make.ts'
import type { ThreedMaker } from '../types/makers.ts'

/** Says on the run who makes it: its costs count in Runware’s month. */
export function noteMaker({ run }: MakeContext, { air, name, logo }: ThreedMaker) {
  run.provider('Runware', { id: air, name, logo })
}

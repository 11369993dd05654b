import { basename } from 'node:path'
import type { ProgramResult } from '#packages/engine'

/** What a shell answers for a program that it may not run. */
const REFUSED_CODE = 126
const FENCE_SAYS = 'Refused by the flow’s fence'

/** What a refused program answers. */
export function refusal(command: string, why: string): ProgramResult {
  const err = `${FENCE_SAYS}: ${basename(command)}: ${why}.\n`
  return { code: REFUSED_CODE, out: '', err }
}

export function isRefusal({ code, err }: Pick<ProgramResult, 'code' | 'err'>): boolean {
  return code === REFUSED_CODE && err.startsWith(FENCE_SAYS)
}

import type { Caller } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { LinkRead } from '../types/read.ts'

/** What a link holds, for the window and `downloads.read`. Never throws. */
export async function read(text: string, caller?: Caller): Promise<LinkRead> {
  return notBuilt('read', text, caller)
}

import { notBuilt } from '../not-built.ts'
import type { LookOptions, LookResult } from '../types/look.ts'

/** Takes a picture of an extension’s screen as the window shows it, and keeps it with the extension. */
export async function look(options: LookOptions): Promise<LookResult> {
  return notBuilt('look', options)
}

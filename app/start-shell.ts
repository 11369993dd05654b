import { notBuilt } from './not-built.ts'
import type { Platform } from './platform/types.ts'

/** Runs the shell on its platform, until that quits. */
export async function startShell(platform: Platform): Promise<void> {
  notBuilt('startShell', platform)
}

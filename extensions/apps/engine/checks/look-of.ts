import { notBuilt } from '../not-built.ts'
import type { CheckResult } from '../types/check.ts'

/** Reads what lies under `ui/` for whatever breaks the look of the window. */
export async function lookOf(folder: string): Promise<CheckResult> {
  return notBuilt('lookOf', folder)
}

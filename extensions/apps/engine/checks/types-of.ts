import { notBuilt } from '../not-built.ts'
import type { CheckResult } from '../types/check.ts'

/** Runs the type checker over an extension’s folder. */
export async function typesOf(folder: string): Promise<CheckResult> {
  return notBuilt('typesOf', folder)
}

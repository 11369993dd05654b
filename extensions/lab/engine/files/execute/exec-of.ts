import { notBuilt } from '../../not-built.ts'
import type { FileSettings } from '../../types/catalogue.ts'
import type { ExecWords } from '../../types/files.ts'

/** The button and the command that run a file of this name; `at` is its full path, when it is there. */
export function execOf(
  settings: FileSettings,
  name: string,
  tool?: string,
  at?: string,
): ExecWords {
  return notBuilt('the command of Execute', settings, name, tool, at)
}

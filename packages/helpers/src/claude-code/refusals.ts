import { type Flag, REFUSABLE } from './takes.ts'

/* What the program says on its error output when it doesn’t take a setting. */

export const REFUSED: Record<Flag, string> = {
  '--effort': 'This Claude Code didn’t take the effort setting, so it thinks as it usually does.',
  '--permission-mode':
    'This Claude Code didn’t take that mode, so it asks before each change, as it usually does.',
  '--add-dir':
    'This Claude Code didn’t take more folders, so it works in the project’s folder only.',
}

const REFUSES = /unknown|unrecogni[sz]ed|unexpected|invalid|not supported/i
const PROGRAM_REFUSES = /Unknown --effort value/i
const MODEL_REFUSES =
  /effort '[a-z]+' is not supported|does not support the effort parameter|rejected output_config\.effort/i

/** The flag for which a program ended before it began. */
export function refusedFlag(errors: string, args: readonly string[]): Flag | undefined {
  const lines = errors.split('\n').filter((line) => REFUSES.test(line))
  return REFUSABLE.find((flag) => args.includes(flag) && lines.some((line) => line.includes(flag)))
}

/** Whether a running turn goes on without the effort level that it was given, and who refused it. */
export function refusedEffort(errors: string, level: string): 'program' | 'model' | undefined {
  if (PROGRAM_REFUSES.test(errors)) return 'program'
  const capped = `effort '${level}' exceeds the cap`.toLowerCase()
  return MODEL_REFUSES.test(errors) || errors.toLowerCase().includes(capped) ? 'model' : undefined
}

import { notBuilt } from '../not-built.ts'
import type { NormaliseOptions } from '../types/index.ts'

/** The text without keys, the home’s path and the person’s name; the mask’s values are demo ones. */
export function scrubText(text: string, options: NormaliseOptions): string {
  return notBuilt('scrubText', text, options)
}

/** At every depth; what a secret-named member holds becomes "<key>". */
export function scrubValue(value: unknown, options: NormaliseOptions): unknown {
  return notBuilt('scrubValue', value, options)
}

/** Gives a kept text this machine’s paths. */
export function unscrubText(text: string, options: NormaliseOptions): string {
  return notBuilt('unscrubText', text, options)
}

export function unscrubValue(value: unknown, options: NormaliseOptions): unknown {
  return notBuilt('unscrubValue', value, options)
}

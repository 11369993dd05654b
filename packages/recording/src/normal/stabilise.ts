import { notBuilt } from '../not-built.ts'
import type { NormaliseOptions } from '../types/index.ts'

/** Scrubbed, with placeholders for whatever differs from run to run: times, ids, folders. */
export function stabiliseText(text: string, options: NormaliseOptions): string {
  return notBuilt('stabiliseText', text, options)
}

/** At every depth; secret-named members are left out. */
export function stabiliseValue(value: unknown, options: NormaliseOptions): unknown {
  return notBuilt('stabiliseValue', value, options)
}

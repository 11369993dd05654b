import { isRecord } from '#packages/contracts'
import type { Files } from '#packages/store'

/** How many keys a program remembers from one run to the next. */
export function remembered(folder: Files): number {
  const memory = folder.readJson('state.json')
  return isRecord(memory) ? Object.keys(memory).length : 0
}

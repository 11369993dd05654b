import { notBuilt } from './not-built.ts'
import type { Pictures } from './types.ts'

/** The pictures’ process of the engine in hand. It starts with the first picture. */
export function pictures(): Pictures {
  return notBuilt('pictures')
}

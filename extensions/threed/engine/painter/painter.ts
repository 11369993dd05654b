import { notBuilt } from '../not-built.ts'
import type { Painter } from '../types/painter.ts'

/** The engine’s painter; undefined where there is no Chrome. */
export function painter(): Painter | undefined {
  return notBuilt('painter')
}

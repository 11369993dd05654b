import { notBuilt } from '../not-built.ts'
import type { RailAction } from '../types/store.ts'

/** Changes the rail’s pins and answers them, first to last; `position` counts from 1. */
export function rail(action: RailAction, id: string, position?: number): string[] {
  return notBuilt('rail', action, id, position)
}

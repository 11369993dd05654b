import { notBuilt } from '../not-built.ts'
import type { ThreadView } from '../types/thread-view.ts'

/** An experiment’s chat as the window shows it. */
export function threadOf(experiment: string): ThreadView {
  return notBuilt('an experiment’s thread', experiment)
}

import { notBuilt } from '../not-built.ts'
import type { AgainWork, LabWork, SideWork } from '../types/tasks.ts'

/** A turn of an experiment as a task. It ends the task first, then the call’s run, and never throws. */
export async function runTask(work: LabWork): Promise<void> {
  return notBuilt('an experiment’s turn as a task', work)
}

/** The same beside a tab. */
export async function runSideTask(work: SideWork): Promise<void> {
  return notBuilt('a turn beside a tab as a task', work)
}

/** The same of a card’s step that runs again. */
export async function againTask(work: AgainWork): Promise<void> {
  return notBuilt('a step run again as a task', work)
}

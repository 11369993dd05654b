import { notBuilt } from '../not-built.ts'
import type { RemovedExperiment } from '../types/views.ts'

/** Gives the title as it was kept. */
export async function rename(experiment: string, title: string): Promise<string> {
  return notBuilt('renaming an experiment', experiment, title)
}

/** Stops all that goes there, waits for its end, and moves the place into the trash. */
export async function remove(experiment: string): Promise<RemovedExperiment> {
  return notBuilt('deleting an experiment', experiment)
}

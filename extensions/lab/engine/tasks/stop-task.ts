import type { Task } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'

/** Stops the work behind a task of the Lab that was marked stopped. */
export async function stopTask(task: Task): Promise<void> {
  return notBuilt('stopping a task', task)
}

/** Stops all open tasks of an experiment; a pull goes on. Throws 404. */
export async function stopExperiment(experiment: string): Promise<void> {
  return notBuilt('stopping an experiment’s tasks', experiment)
}

import { notBuilt } from '../not-built.ts'

/** Joins the Lab to tasks that are stopped, jobs that end, and things that are used in Lab. */
export function startTasks() {
  notBuilt('starting the tasks')
}

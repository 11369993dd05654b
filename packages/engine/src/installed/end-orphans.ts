import { runningProcesses } from '#packages/os'
import { REAL_PROCS } from '../chrome/sweep.ts'
import { childEntry } from './places.ts'

/** What tells of a child whose it is, on its command line. */
export const engineMark = (pid = process.pid) => `engine=${pid}`

/**
 * Ends the extensions of engines that are no longer there, with all that they started. One that is
 * never done with something doesn’t notice by itself that its engine is gone.
 */
export async function endOrphans() {
  for (const { pid, command } of await runningProcesses()) {
    const engine = /\sengine=(\d+)$/.exec(command)?.[1]
    if (!engine || !command.includes(` ${childEntry()} `) || REAL_PROCS.alive(Number(engine)))
      continue
    // Each leads a group of its own.
    REAL_PROCS.kill(-pid)
    REAL_PROCS.kill(pid)
  }
}

import type { Task } from '#packages/contracts'
import { maker } from '../automations/maker/maker.ts'
import { pileFor } from '../places/workspace.ts'
import { lab } from '../state/lab.ts'
import { liveTurns } from '../state/live-turns.ts'
import { stopTurn } from '../turns/turn-in.ts'

/** Stops the work behind a task of the Lab that was marked stopped. */
export async function stopTask({ id, run }: Task): Promise<void> {
  const turn = liveTurns().find(({ task }) => task === id)
  if (turn) stopTurn(turn.experiment)
  // A step that runs again, or a turn that hasn’t begun, hears it by its run.
  else if (typeof run === 'string') lab().e.runs.stop(run)
  else maker().stop(id)
}

/** Stops all open tasks of an experiment; a pull goes on. Throws 404. */
export async function stopExperiment(experiment: string): Promise<void> {
  pileFor(experiment)
  const { tasks } = lab().e
  const place = `#/lab/${experiment}`
  const open = tasks
    .open()
    .filter(({ app, open = '' }) => app === 'lab' && `${open}/`.startsWith(`${place}/`))
  await Promise.all(open.map(({ id }) => tasks.stop(id)))
}

import { setTimeout as wait } from 'node:timers/promises'
import { TessaryError } from '#packages/contracts'
import { pileOf } from '../places/place-records.ts'
import { runsGoing, stopRun } from '../runs/live-runs.ts'
import { isInSnapshots } from '../snapshots/repository.ts'
import { lab } from '../state/lab.ts'
import { turnOf } from '../state/live-turns.ts'
import { stopTurn } from '../turns/turn-in.ts'

const LOOK_MS = 50
const MOST_LOOKS = 600

/**
 * Stops the turn and the runs of an experiment, with those that waited for their ends, and answers when
 * nothing writes there any more. Throws 409 for what doesn’t end.
 */
export async function endWork(experiment: string): Promise<void> {
  const { root, closed } = lab()
  let stopped: unknown
  for (let looks = 0; ; looks++) {
    const turn = turnOf(experiment)
    if (turn && turn !== stopped) stopTurn(experiment)
    stopped = turn
    for (const n of runsGoing(experiment)) await stopRun(experiment, n)
    const goesOn =
      turnOf(experiment) !== undefined ||
      runsGoing(experiment).length > 0 ||
      isInSnapshots(pileOf(root, experiment))
    if (!goesOn) return
    if (looks === MOST_LOOKS) {
      throw new TessaryError('Something in this experiment doesn’t stop, so it wasn’t deleted.', {
        fix: 'Try again in a minute.',
        status: 409,
      })
    }
    await wait(LOOK_MS)
    closed.throwIfAborted()
  }
}

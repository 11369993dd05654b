import { bytesWords } from '../runs/words.ts'
import { lab } from '../state/lab.ts'
import type { GoingPull } from '../types/pulls.ts'
import type { CountedRun } from '../types/runs.ts'

/** Milliseconds between two lines within a tenth. */
const LINE_EVERY = 3_000

/** Keeps what is down known, and tells it in the run’s output: at each tenth, or after 3 seconds. */
export function progress(run: Pick<CountedRun, 'line'>, total: number, pull: GoingPull) {
  let lastTenth = 0
  let lastAt = lab().now()

  return (done: number, isLast = false) => {
    pull.done = done
    const tenth = total > 0 ? Math.floor((done / total) * 10) : 0
    const now = lab().now()
    if (!isLast && tenth === lastTenth && now - lastAt < LINE_EVERY) return
    lastTenth = tenth
    lastAt = now
    run.line(`Pulled ${bytesWords(done)}${total > 0 ? ` of ${bytesWords(total)}` : ''}`)
  }
}

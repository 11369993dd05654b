import { isExperiment, pileOf } from '../places/place-records.ts'
import { mark } from '../places/sessions.ts'
import { attempt } from '../runs/keep-ended.ts'
import { bytesWords, ranWords } from '../runs/words.ts'
import { lab } from '../state/lab.ts'
import type { PullAsker, PullPlan } from '../types/pulls.ts'
import type { RunRecord } from '../types/runs.ts'
import { pullTold } from './open-pulls.ts'

type Pulled = Pick<PullPlan, 'kind' | 'from' | 'id'>

/** Shows a pull’s end in the experiment’s thread, and tells its next turn where the thing is. */
export function landed(experiment: string, plan: Pulled, record: RunRecord, asked: PullAsker = {}) {
  const { root, closed } = lab()
  // The next start tells it.
  if (closed.aborted) return
  // A mark would bring back the chat of one that was deleted meanwhile.
  if (isExperiment(pileOf(root, experiment))) {
    mark(experiment, 'lab.run', ranWords(record), { n: record.n }, asked.exchange)
    mark(experiment, 'lab.told', landedWords(plan, record), {})
  }
  attempt(record, 'its end may be told again', () => pullTold({ experiment, n: record.n }))
}

function landedWords({ id, kind, from }: Pulled, record: RunRecord): string {
  const { n, state, pulled, stopped, error } = record
  const begins = `Run ${n} (the pull of ${id}) has ended`
  if (state === 'stopped') {
    const why = stopped?.line ?? 'Stopped'
    return `${begins}: ${why}. What came down stays; pulling it again goes on from there.`
  }
  if (state !== 'done') {
    return `${begins} before it was all here: ${(error ?? 'it failed').replace(/\.$/, '')}.`
  }
  const { shelf = '', bytes = 0 } = pulled ?? {}
  const name = shelf.replace(/^\w+\//, '')
  const use =
    from === 'ollama'
      ? `Call it as ollama/${id} (lab.models.ask, or Ollama’s client).`
      : kind === 'dataset'
        ? `Read it from lab.shelf.data("${name}").`
        : `Load it by its Hub name ("${id}") offline, or lab.shelf.model("${name}") for its card.`
  return `${begins}: on the shelf, ${shelf} (${bytesWords(bytes)} came down). ${use}`
}

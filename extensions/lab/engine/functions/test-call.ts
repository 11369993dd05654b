import { steering } from '#packages/agent'
import type { Caller } from '#packages/contracts'
import { MODEL } from '#packages/engine/test-app.ts'
import { find } from '#packages/os'
import { openSession } from '../places/sessions.ts'
import { makeExperiment } from '../places/workspace.ts'
import { lab } from '../state/lab.ts'
import { setTurn } from '../state/live-turns.ts'
import { threadOf } from '../thread/thread-view.ts'

process.env.TESSARY_GIT ??= find('git') ?? ''

/** An experiment whose agent is at work; `caller` calls as that agent. */
export async function inTurnOf(question: string) {
  const { e, root } = lab()
  const { id, pile } = await makeExperiment(root, { question })
  openSession(id)
  const start = { app: 'lab', function: 'lab.task', origin: 'chat', what: 'A turn' } as const
  const run = e.runs.start(start).id
  setTurn({
    experiment: id,
    n: 1,
    run,
    who: 'A model',
    by: { model: MODEL },
    runner: 'builtin',
    started: e.store.now(),
    signal: e.runs.signalOf(run),
    steering: steering(),
  })
  const caller: Caller = { origin: 'chat', agent: 'lab', run }
  return {
    id,
    pile,
    caller,
    /** The steps of its chat. */
    steps: () => threadOf(id).items.flatMap((item) => (item.kind === 'turn' ? item.steps : [])),
  }
}

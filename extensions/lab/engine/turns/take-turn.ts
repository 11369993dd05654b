import { steering } from '#packages/agent'
import { present, TessaryError } from '#packages/contracts'
import { runHandle } from '#packages/functions'
import { choose, ROLE } from '../calls/who.ts'
import { mark, openSession } from '../places/sessions.ts'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'
import { late } from '../state/late.ts'
import { endTurn, setTurn, turnOf } from '../state/live-turns.ts'
import type { LiveTurn } from '../types/thread.ts'
import type { TurnAsk, TurnDone, TurnGround } from '../types/turns.ts'
import { markEnd } from './mark-end.ts'
import { runAgent } from './run-agent.ts'

/**
 * One turn of an experiment or a side chat, from the choice of who thinks to its end mark. Throws 409
 * while another works there, 402 when the month has no room, and what the turn failed with.
 */
export async function takeTurn<State>(
  key: string,
  ask: TurnAsk,
  ground: TurnGround<State>,
): Promise<TurnDone> {
  const { e, closed, now } = lab()
  if (turnOf(key)) {
    throw new TessaryError(ground.busy, { fix: 'Wait for it, or press Stop first.', status: 409 })
  }
  const { run, task, web } = ask
  // The last answer stands before these words.
  late().flush(key)
  openSession(key, ground.title)
  const { worker, by, words: who, changed: isAnother } = choose(key, ask.by)
  if (isAnother) mark(key, 'lab.who', `Who thinks here from now on: ${who}`, { by, words: who })
  const turn: LiveTurn = present({
    experiment: key,
    // Until the agent begins.
    n: 0,
    run,
    task,
    who,
    by,
    runner: worker.kind === 'helper' ? 'helper' : 'builtin',
    started: now(),
    signal: e.runs.signalOf(run),
    steering: steering(),
    web,
  })
  // Before the first wait, or another message would begin a second one.
  setTurn(turn)

  try {
    await e.models.who.start({ run: runHandle(run, e) }, ROLE, worker)
    const { text, cost, state, problem } = await runAgent(turn, worker, ask, ground)
    if (!closed.aborted) {
      markEnd(turn, { state, cost, problem })
      if (state !== 'quit') await ground.after?.({ turn, ended: state, cost })
    }
    if (state === 'failed' && problem) throw new TessaryError(problem.line, problem)
    // Stop may come while the snapshot is taken: the run says stopped then, and its task is to agree.
    const ended = state === 'reply' && !e.runs.isStopped(run) ? 'reply' : 'stopped'
    return { text, ended, cost, who, n: turn.n }
  } finally {
    // After the engine’s end there are no tables for those who waited.
    if (!closed.aborted) {
      endTurn(key)
      changed('thread', key)
    }
  }
}

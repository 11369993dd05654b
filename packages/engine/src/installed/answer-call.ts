import { problemOf, TessaryError } from '#packages/contracts'
import type { ChildError } from '#packages/extension-sdk/src/types.ts'
import { outsideAccounts } from '#packages/functions'
import type { Engine } from '../types/engine.ts'
import { type Call, type Child, tell } from './child.ts'
import { permit } from './may-call.ts'

/**
 * What the calls that a child waits for may fill of the engine’s memory, in letters, and the answers
 * that it hasn’t read, in bytes.
 */
const MOST_OPEN = 60_000_000
/** Of each call, beside its input. */
const CALL = 10_000

/**
 * Answers a function call that an extension makes. What a run of it calls hangs under that run,
 * with its chat, its asks and its depth; anything else it calls as itself. Never throws.
 */
export async function answerCall(e: Engine, app: string, child: Child, call: Call) {
  const { id } = call
  const letters = CALL + JSON.stringify(call).length
  child.open += letters
  try {
    if (child.open > MOST_OPEN) throw tooMany()
    const card = await dispatched(e, app, child, call)
    // Those of all open calls may come at the same moment.
    if (child.channel && child.channel.unread() > MOST_OPEN) throw tooMany()
    tell(child, { t: 'called', id, card })
  } catch (thrown) {
    const { line, fix } = problemOf(thrown)
    const error: ChildError = fix ? { line, fix } : { line }
    tell(child, { t: 'called', id, error })
  } finally {
    child.open -= letters
  }
}

function tooMany() {
  const fix = 'Wait for some of them, then call again.'
  return new TessaryError('Too many calls at once.', { fix })
}

function dispatched(e: Engine, app: string, child: Child, call: Call) {
  const { name, input, within } = call
  const extras = permit(e, app, call, child.loose)
  const run = within === undefined ? undefined : child.inflight.get(within)
  if (run) return run.inside(() => run.ctx.call(name, input, extras))
  return outsideAccounts(() => e.dispatch(name, input, { origin: 'app', app }, extras))
}

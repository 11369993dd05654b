import { inEngine } from '#packages/engine'
import { outsideAccounts } from '#packages/functions'
import { lab } from '../../state/lab.ts'

/**
 * What a terminal, a timer or a window calls. It has the engine in hand and none of the accounts of the
 * call that began it, and its failure is logged: as an exception it would end the engine.
 */
export function onCard<Args extends unknown[]>(
  what: string,
  work: (...args: Args) => unknown,
): (...args: Args) => void {
  const { e, closed } = lab()
  const run = async (args: Args) => {
    try {
      await outsideAccounts(() => inEngine(e, () => work(...args)))
    } catch (error) {
      if (!closed.aborted) e.log(`lab: ${what} failed`, error)
    }
  }
  return (...args) => void run(args)
}

/** A timer of a session, which the session’s end may clear. It doesn’t keep the engine alive. */
export function cardTimer(ms: number, what: string, work: () => unknown): NodeJS.Timeout {
  return setTimeout(onCard(what, work), ms).unref()
}

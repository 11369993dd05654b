import { perEngine } from '#packages/engine'
import { runBeside } from '#packages/functions'
import { spaces } from '../bound.ts'

/** Sources often come or change several at a time. */
const SETTLE_MS = 3_000

/** By space: ends the wait for its card. */
const waiting = perEngine(() => new Map<string, () => void>())

/** Asks for the space’s card a moment after its sources stop changing. */
export function cardSoon(space: string, run?: string): void {
  const { e } = spaces()
  const pending = waiting()
  pending.get(space)?.()
  const stop = e.after(SETTLE_MS, 'spaces: writing a card', async () => {
    pending.delete(space)
    try {
      const isCarrying = run !== undefined && e.runs.get(run) && !e.runs.isStopped(run)
      await e.spaces.card(space, isCarrying ? { run: runBeside(run, e) } : {})
    } catch (error) {
      e.log('spaces: the card wasn’t rebuilt', error)
    }
  })
  pending.set(space, stop)
}

/** Writes the cards that the engine’s end came before. */
export async function writeOldCards(): Promise<void> {
  const { e, closed } = spaces()
  // A recorded day has its own.
  if (e.flow) return
  for (const { id, name } of e.spaces.names()) {
    if (closed.aborted) return
    try {
      await e.spaces.card(id)
    } catch (error) {
      e.log(`spaces: the card of ${name} wasn’t written`, error)
    }
  }
}

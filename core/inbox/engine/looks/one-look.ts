import { AsyncLocalStorage } from 'node:async_hooks'
import { inTurn, messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { changed, inbox } from '../bound.ts'

interface Looks {
  /** How many go or wait. */
  going: number
  /** The mark of the one that goes. */
  running?: object
  inTurn: ReturnType<typeof inTurn>
  hook?: () => Promise<void>
}

const looks = perEngine<Looks>(() => ({ going: 0, inTurn: inTurn() }))

/** The mark of the look that set the work at hand off. It may have ended since. */
const inLook = new AsyncLocalStorage<object>()

/** Runs work as the only look. What runs inside a look doesn’t wait for it. */
export async function oneLook<T>(work: () => Promise<T>): Promise<T> {
  const all = looks()
  if (all.running && inLook.getStore() === all.running) return work()

  all.going++
  try {
    return await all.inTurn(() => {
      all.running = {}
      return inLook.run(all.running, () => work().finally(afterLook))
    })
  } finally {
    all.going--
    changed()
  }
}

async function afterLook() {
  const all = looks()
  const { e, closed, state } = inbox()
  try {
    await all.hook?.()
  } catch (error) {
    if (!closed.aborted) {
      e.log('inbox: the people a look brought weren’t asked about', messageOf(error))
    }
  }
  all.running = undefined
  if (!closed.aborted) state.set('lastLook', e.store.now())
}

/** Sets what is awaited after each look; undefined clears it. */
export function afterEachLook(hook: (() => Promise<void>) | undefined) {
  looks().hook = hook
}

/** Whether a look is going. */
export function looking(): boolean {
  return looks().going > 0
}

/** Does work as if no look had set it off: a look that it asks for waits its turn. */
export function outsideLooks<T>(work: () => T): T {
  return inLook.exit(work)
}

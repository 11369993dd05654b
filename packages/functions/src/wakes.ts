import { setImmediate as nextTurn } from 'node:timers/promises'
import { problemOf, type Run, type Wake } from '#packages/contracts'
import { outsideAccounts } from './accounts.ts'
import type { DispatchDeps, Waker } from './types.ts'

interface Needs extends Pick<DispatchDeps, 'store' | 'log'> {
  /** Writes fields of a job’s record. */
  keep(job: string, fields: Partial<Run['job']>): void
  /** Told of what must not fail and did. */
  broke(job: string, thrown: unknown): void
}

/** Wakes agents with the ends of their jobs. An end is held until its agent is there to take it. */
export function wakes({ store, log, keep, broke }: Needs) {
  const wakers = new Map<string, Waker>()
  const undelivered = new Map<string, Wake[]>()

  async function deliver(agent: string, waker: Waker, wake: Wake) {
    try {
      // A job may end before the call that began it has answered the very agent that is woken.
      await nextTurn()
      keep(wake.job, await takenBy(agent, waker, wake))
    } catch (thrown) {
      broke(wake.job, thrown)
    }
  }

  async function takenBy(agent: string, waker: Waker, wake: Wake): Promise<Partial<Run['job']>> {
    try {
      // The agent’s next turn must not go on with the accounts that the ended call held.
      const took = await outsideAccounts(() => waker(wake))
      if (took !== false) return { woke: store.now(), missed: undefined }
      const missed = `${agent} didn't take it: the chat or session it was for is gone.`
      return { woke: false, missed }
    } catch (thrown) {
      const { line } = problemOf(thrown)
      log(`jobs: ${wake.job}'s wake didn't reach ${agent}: ${line}`)
      return { woke: false, missed: `It didn't reach ${agent}: ${line}` }
    }
  }

  return {
    wake(agent: string, wake: Wake) {
      const waker = wakers.get(agent)
      if (waker) return void deliver(agent, waker, wake)
      keep(wake.job, { woke: false, missed: `No ${agent} was there to take it yet.` })
      undelivered.set(agent, [...(undelivered.get(agent) ?? []), wake])
    },

    onWake(agent: string, waker: Waker) {
      wakers.set(agent, waker)
      const waiting = undelivered.get(agent) ?? []
      undelivered.delete(agent)
      for (const wake of waiting) void deliver(agent, waker, wake)
    },
  }
}

import { count } from '#packages/contracts'
import {
  endLeftOver,
  type HelperDriver,
  type HelperId,
  type HelperSession,
  helperOf,
} from '#packages/helpers'
import type { KeyedJson } from '#packages/store'
import { perEngine } from '../per-engine.ts'

interface AtWork {
  driver: HelperDriver
  /** What it works on, for the log and for whoever ends what was left. */
  name: string
}

/** A helper’s process, kept for the next start. */
interface Noted {
  pid: number
  bin: HelperId
  name: string
}

const KEPT = 'helpers'

const engine = perEngine((e) => e)

/**
 * The coding helpers that work for an app. A helper outlives an engine that crashed and goes on
 * changing files, so its process is noted in the app’s `state` while it works, and ended at the next
 * start. An app keeps this in a `perEngine`.
 */
export function helpersAtWork({ app, state }: { app: string; state: KeyedJson }) {
  const { log } = engine()
  const atWork = new Map<HelperSession, AtWork>()
  let left = state.get<Noted[]>(KEPT, [])

  function keep() {
    const own = [...atWork].flatMap(([{ pid, helper }, { name }]): Noted[] =>
      pid === undefined ? [] : [{ pid, bin: helper, name }],
    )
    const noted = [...left, ...own]
    state.set(KEPT, noted.length > 0 ? noted : undefined)
  }

  async function end({ pid, bin, name }: Noted): Promise<string[]> {
    if (pid === process.pid || !(await endLeftOver(pid, bin))) return []
    const helper = helperOf(bin)?.name ?? bin
    log(`${app}: ${name}: ${helper} was still at work after the restart; stopped`)
    return [name]
  }

  return {
    /** Notes a helper for as long as its turn lasts; answers how to drop the note. */
    note(session: HelperSession, work: AtWork): () => void {
      atWork.set(session, work)
      keep()
      return () => {
        atWork.delete(session)
        keep()
      }
    },

    /** Stops the helpers at work, as the engine closes. */
    stopNow(): void {
      const answers = [...atWork].map(([session, { driver }]) => driver.stop(session))
      const stopped = answers.filter((answer) => answer.stopped).length
      if (stopped > 0) log(`${app}: stopped ${count(stopped, 'helper')} as the engine closed`)
    },

    /** Ends the helpers that the last engine left at work, all at once; answers their names. */
    async endLeft(): Promise<string[]> {
      const names = await Promise.all(left.map(end))
      left = []
      keep()
      return names.flat()
    },
  }
}

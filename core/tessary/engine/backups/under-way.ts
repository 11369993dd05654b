import { setImmediate } from 'node:timers/promises'
import { messageOf } from '#packages/contracts'
import { changed } from '../device/told.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { BACKUP_SAYS } from './says.ts'

/** One backup is made or opened at a time. */
interface UnderWay {
  busy?: Promise<void>
  work?: { what: 'making' | 'opening'; done: number }
  /** Why the last one failed. */
  failed?: string
  /** The handle is being forgotten. */
  leaving: boolean
}

export const underWay = perState((): UnderWay => ({ leaving: false }))

/** `isQuestion` tells a failure that only asks the person something. */
export function run(
  n: FeatureState,
  work: () => Promise<void>,
  isQuestion: (error: unknown) => boolean = () => false,
): Promise<void> {
  const state = underWay(n)
  const running = (async () => {
    try {
      await work()
      state.failed = undefined
    } catch (error) {
      if (!isQuestion(error)) state.failed = messageOf(error)
      throw error
    } finally {
      state.work = undefined
      state.busy = undefined
      changed(n)
    }
  })()
  state.busy = running
  return running
}

/** Shows how far it is, from 0 to 1, and lets others work meanwhile. */
export async function showProgress(n: FeatureState, what: 'making' | 'opening', done: number) {
  n.closed.throwIfAborted()
  if (underWay(n).leaving) throw BACKUP_SAYS.leaving()
  underWay(n).work = { what, done }
  changed(n)
  await setImmediate()
}

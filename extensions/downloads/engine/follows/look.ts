import type { FunctionContext } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { changed, downloads } from '../state/downloads.ts'
import type { FollowRecord } from '../types/follow.ts'
import { followAt } from './follow-at.ts'
import { lookAt } from './look-at.ts'
import { queueLook } from './schedule.ts'

/** The looks under way, by follow. */
const looks = perEngine(() => new Map<string, Promise<void>>())

/** Looks at a page and saves what is new, by the run if one waits for it. One look per follow at a time. */
export async function begin(follow: string, run?: string): Promise<void> {
  const { closed } = downloads()
  const all = looks()
  while (all.has(follow)) {
    await all.get(follow)?.catch(() => {})
    // A run that waits has a look of its own, which ends it.
    if (run === undefined || closed.aborted) return
  }
  const look = lookFor(follow, run).finally(() => {
    all.delete(follow)
    changed('follows', follow)
  })
  all.set(follow, look)
  changed('follows', follow)
  await look
}

async function lookFor(follow: string, run?: string) {
  const { runs } = downloads().e
  const state = run === undefined ? undefined : runs.get(run)?.state
  // It was stopped before the look began.
  if (state === 'worked' || state === 'failed' || state === 'stopped') return
  if (run !== undefined && state === 'interrupted') runs.reopen(run)
  await lookAt(follow, run)
}

export function isLooking(follow: string): boolean {
  return looks().has(follow)
}

/** How many looks go on. */
export function looksGoing(): number {
  return looks().size
}

/** Resolves when every look has ended. */
export async function looksEnd(): Promise<void> {
  await Promise.allSettled(looks().values())
}

/** Queues a look now; its job ends the call’s run. */
export function checkFollow(
  id: string,
  ctx: FunctionContext,
): { rec: FollowRecord; job?: string; busy?: true; paused?: true } {
  const rec = followAt(id)
  if (isLooking(id)) return { rec, busy: true }
  if (rec.paused) return { rec, paused: true }
  return { rec, job: queueLook(id, ctx.run.id) }
}

import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { FollowRecord } from '../types/follow.ts'

/** Looks at a page and saves what is new, by the run if one waits for it. One look per follow at a time. */
export async function begin(follow: string, run?: string): Promise<void> {
  return notBuilt('begin', follow, run)
}

export function isLooking(follow: string): boolean {
  return notBuilt('isLooking', follow)
}

/** Queues a look now; its job ends the call’s run. */
export function checkFollow(
  id: string,
  ctx: FunctionContext,
): { rec: FollowRecord; job?: string; busy?: true; paused?: true } {
  return notBuilt('checkFollow', id, ctx)
}

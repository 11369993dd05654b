import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { FollowEvery, FollowRecord } from '../types/follow.ts'
import type { Quality } from '../types/record.ts'

export interface MakeFollowInput {
  link: string
  as: FollowRecord['as']
  quality?: Quality
  every: FollowEvery
  /** So many of the newest are saved now. */
  last?: number
}

/** The job is the look that saves the newest; it ends the call’s run. */
export async function makeFollow(
  input: MakeFollowInput,
  ctx: FunctionContext,
): Promise<{ rec: FollowRecord; already?: true; job?: string }> {
  return notBuilt('makeFollow', input, ctx)
}

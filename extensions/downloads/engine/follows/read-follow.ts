import { notBuilt } from '../state/not-built.ts'
import type { FollowRead } from '../types/follow.ts'

/** What a page has on it, for the dialog that follows it. Never throws. */
export async function readFollow(text: string): Promise<FollowRead> {
  return notBuilt('readFollow', text)
}

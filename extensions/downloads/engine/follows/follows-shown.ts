import type { FollowShown } from '../types/follow.ts'

/** The newest first. */
export function followsShown(): FollowShown[] {
  return []
}

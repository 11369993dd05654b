import { notBuilt } from '../state/not-built.ts'
import type { FollowEvery, FollowRecord } from '../types/follow.ts'
import type { Quality } from '../types/record.ts'

export interface ChangeFollowInput {
  follow: string
  as?: FollowRecord['as']
  quality?: Quality
  every?: FollowEvery
  paused?: boolean
}

/** Throws 404 for an unknown follow, as the others do. */
export function changeFollow(input: ChangeFollowInput): { rec: FollowRecord; summary: string } {
  return notBuilt('changeFollow', input)
}

/** What it saved stays. */
export function removeFollow(id: string): { summary: string } {
  return notBuilt('removeFollow', id)
}

/** The person has seen what is new. */
export function markSeen() {}

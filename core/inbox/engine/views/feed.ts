import { notHereYet } from '../not-here-yet.ts'
import type { Feed, FeedPage, FeedQuery, ServiceLine } from '../types.ts'

export function feed(_query?: FeedQuery): Promise<Feed> {
  return notHereYet('feed')
}

export function everything(_query?: FeedQuery & { before?: string; limit?: number }): FeedPage {
  return notHereYet('everything')
}

export function servicesNow(): Promise<ServiceLine[]> {
  return notHereYet('servicesNow')
}

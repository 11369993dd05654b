import { notBuilt } from '../state/not-built.ts'
import type { FeedAsk } from '../types/view.ts'

/** The ids of what the feed shows next. */
export function feedNext(ask: FeedAsk): string[] {
  return notBuilt('feedNext', ask)
}

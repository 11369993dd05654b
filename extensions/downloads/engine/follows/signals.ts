import type { AppSignals } from '#packages/engine'
import { downloads } from '../state/downloads.ts'
import { looksGoing } from './look.ts'

/** The follows’ share of the rail: looks at work, and what the person hasn’t seen yet. */
export function followSignals(): AppSignals | undefined {
  const busy = looksGoing()
  const hasNews = downloads()
    .follows.all()
    .some(({ news }) => news)
  return {
    ...(busy > 0 && { working: ['downloads'], busy }),
    ...(hasNews && { amber: ['downloads'] }),
  }
}

import { notBuilt } from '../state/not-built.ts'
import type { ReadProblem, RefusalKind } from '../types/read.ts'

/** Why a link couldn’t be read or saved, by the downloader’s message. */
export function problemOf(message: string): ReadProblem {
  return notBuilt('problemOf', message)
}

/** The same for followed pages and what they list. */
export function refusalKind(message: string): RefusalKind {
  return notBuilt('refusalKind', message)
}

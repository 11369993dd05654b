import { notHereYet } from '../not-here-yet.ts'
import type { FoundSession, SessionRow } from '../types.ts'

export function working(): SessionRow[] {
  return notHereYet('working')
}

export function recent(_limit = 12): SessionRow[] {
  return notHereYet('recent')
}

export function search(_words: string, _project?: string): FoundSession[] {
  return notHereYet('search')
}

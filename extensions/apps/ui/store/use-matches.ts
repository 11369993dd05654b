import { type Problem, useRead, useRested } from '#packages/ui'
import type { FoundAnswer } from '../../engine/types/store.ts'
import { useLastRead } from '../use-last-read.ts'
import { changesStore } from '../views.ts'

/** The store’s extensions that hold some words, also in what they can do; undefined without words. */
export function useMatches(typed: string): { ids?: string[]; problem?: Problem } {
  const q = useRested(typed.trim())
  const path = q ? `/apps/find?${new URLSearchParams({ q })}` : undefined
  const { view, problem } = useLastRead(useRead<FoundAnswer>(path, changesStore))
  return { ids: q ? view?.ids : undefined, problem }
}

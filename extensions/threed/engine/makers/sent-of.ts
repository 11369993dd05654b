import { notBuilt } from '../not-built.ts'
import type { MakePlan } from '../types/makers.ts'

/** The text that a plan sends for words: a picture’s prompt, or as much of them as the maker takes. */
export function sentOf(plan: MakePlan, words: string): string {
  return notBuilt('sentOf', plan, words)
}

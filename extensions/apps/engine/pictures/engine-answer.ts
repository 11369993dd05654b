import { notBuilt } from '../not-built.ts'
import type { AnswerPage } from '../types/look.ts'

/** Answers what a photographed screen reads of the engine in hand; what would change anything fails. */
export function engineAnswer(id: string): AnswerPage {
  return notBuilt('engineAnswer', id)
}

import { notBuilt } from '../../not-built.ts'
import type { BlockAnswer } from '../../types/answers.ts'

/** An answer as lines of plain text. */
export function answerText(answer: BlockAnswer): string[] {
  return notBuilt('an answer as a text', answer)
}

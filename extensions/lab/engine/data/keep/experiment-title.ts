import { readQuestion } from '../../places/question.ts'

/** What people call the experiment. */
export function experimentTitle(id: string, pile: string): string {
  return readQuestion(pile)?.title || id
}

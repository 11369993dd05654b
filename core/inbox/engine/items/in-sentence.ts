import { line } from '#packages/contracts'

const MOST = 300

/**
 * A sender’s words within a sentence that a model reads as the person’s, or as ours: one short line
 * that can’t end its quotes and go on as if it were that sentence.
 */
export function inSentence(words = ''): string {
  return line(words.replace(/[“”„"]/g, '’'), MOST)
}

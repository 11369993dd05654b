import type { MakePlan } from '../types/makers.ts'

const MOST_WORDS = 200

/** The text that a plan sends for words: a picture’s prompt, or as much of them as the maker takes. */
export function sentOf(plan: MakePlan, words: string): string {
  return plan.picture ? pictureWords(words) : modelWords(plan.maker, words)
}

/** As much of the words as a maker takes. */
export function modelWords({ words: most = MOST_WORDS }: MakePlan['maker'], words: string): string {
  const text = words.trim().replace(/\s+/g, ' ')
  if (text.length <= most) return text
  // An emoji that the cut would halve goes whole.
  const cut = text.slice(0, most).replace(/[\uD800-\uDBFF]$/, '')
  const blank = cut.lastIndexOf(' ')
  return (blank > 0.6 * most ? cut.slice(0, blank) : cut).replace(/[,;:.\s]+$/, '')
}

function pictureWords(words: string): string {
  const thing = words
    .trim()
    // From the start of a run alone: a long one within a pasted text would take seconds.
    .replace(/(?<![.\s])[.\s]+$/, '')
    .replace(/^an? /i, (article) => article.toLowerCase())
  return `Product photo of ${thing}. One object only, whole and centered in the frame, three-quarter view from slightly above, soft even studio light, plain light grey background, no text, no people, no other objects.`
}

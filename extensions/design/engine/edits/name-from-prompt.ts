import { upperFirst } from '#packages/contracts'

const VERB = /^(?:please\s+)?(?:make|draw|create|generate|give me)\s+(?:me\s+)?/i
const PICTURE_OF =
  /\b(?:picture|photo|photograph|image|illustration|shot|video|drawing|render|poster|banner)\s+of\s+(.*)$/is
const SMALL_WORDS = /^(?:an?|the|of|in|on|at|with|and|for|to|by)$/i
const MOST_WORDS = 5

/** A short name for a picture, from the words that asked for it. */
export function nameFromPrompt(words: string): string {
  const [sentence = ''] = words
    .trim()
    .replace(VERB, '')
    .split(/[,.;:\r\n]/, 1)
  const subject = PICTURE_OF.exec(sentence)?.[1] ?? sentence
  const nameWords = subject
    .trim()
    .replace(/^(?:an?|the)\s+/i, '')
    .split(/\s+/)
    .slice(0, MOST_WORDS)
  while (nameWords.length > 1 && SMALL_WORDS.test(nameWords.at(-1) ?? '')) nameWords.pop()
  const name = nameWords.join(' ')
  return upperFirst(name) || 'Picture'
}

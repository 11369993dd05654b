import { upperFirst } from '#packages/contracts'

const SMALL_WORDS = /^(a|an|the|for|of|to|and|with|in|on|our|my|that|about)$/i

/** A design’s name from the words that asked for it. */
export function nameFrom(words: string): string {
  const [sentence = ''] = words.split(/[.,;:!?\r\n]/, 1)
  const nameWords = sentence
    .trim()
    .replace(/^(please )?(make|draw|design|create|build)\s+(me\s+)?/i, '')
    .replace(/^(an?|the)\s+/i, '')
    .split(/\s+/)
    .slice(0, 7)
  while (nameWords.length > 1 && SMALL_WORDS.test(nameWords.at(-1) ?? '')) nameWords.pop()
  const name = nameWords.join(' ')
  return upperFirst(name) || 'New design'
}

/** Fit for a file’s name: lower case, digits and hyphens. */
export function slug(text: string): string {
  const plain = text
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[^a-z0-9_\s-]/g, '')
    .trim()
    .replace(/[\s_]+/g, '-')
    .replace(/-+/g, '-')
  return plain.slice(0, 40) || 'screen'
}

import { upperFirst } from '#packages/contracts'

const MOST_TITLE = 48
const MOST_NAME = 48
const NAMING_WORDS = 6

/** A folder’s name from the first words: "When a mail comes from Ann" is when-a-mail-comes-from-ann. */
export function slugOf(words: string): string {
  const slug = words
    .trim()
    .split(/\s+/)
    .slice(0, NAMING_WORDS)
    .join(' ')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
  return slug.slice(0, MOST_NAME).replace(/-$/, '') || 'automation'
}

/** The name, or the first of "name-2", "name-3" … that isn’t taken. */
export function freeNameOf(name: string, isTaken: (name: string) => boolean): string {
  let free = name
  for (let next = 2; isTaken(free); next++) free = `${name}-${next}`
  return free
}

/** A short title from the person’s words. */
export function titleFrom(want: string): string {
  const words = want
    .trim()
    .replace(/\s+/g, ' ')
    // Tried once for a row of dots, not once for each of them.
    .replace(/(?<![.!?])[.!?]+$/, '')
  const whole = words.length <= MOST_TITLE
  const title = whole ? words : `${words.slice(0, MOST_TITLE - 1).replace(/\s+\S*$/, '')}…`
  return title ? upperFirst(title) : 'An automation'
}

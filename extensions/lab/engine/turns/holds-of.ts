import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { inWords } from '#packages/contracts'
import { cut } from '../shelf/shelf-words.ts'

/** Of what was brought in, that is named. */
const MOST_IN = 20

/** What a place holds, in at most so many letters where `question.md` and `in/` leave them. */
export function holdsOf(pile: string, room = Number.POSITIVE_INFINITY): string {
  const top = shownNames(pile)
  const rest = top.filter((name) => name !== 'question.md' && name !== 'in/')
  const head = [
    ...(top.includes('question.md') ? ['question.md'] : []),
    ...(top.includes('in/') ? [broughtWords(shownNames(join(pile, 'in')))] : []),
  ]
  if (rest.length === 0) return `${inWords(head) || 'nothing yet'}, no program yet`

  let shown = fitting(rest, room)
  while (shown > 0 && words(shown).length > room) shown--
  return words(shown)

  function words(n: number) {
    return inWords([...head, ...first(rest, n)])
  }
}

function broughtWords(names: string[]): string {
  return names.length === 0 ? 'in/, empty' : `in/ with ${inWords(first(names, MOST_IN))}`
}

function first(names: string[], n: number): string[] {
  const more = names.length - n
  return more > 0 ? [...names.slice(0, n), `${more} more`] : names
}

/** How many of the names could have room, so that a place of 100,000 files is soon told. */
function fitting(names: string[], room: number): number {
  let letters = 0
  const end = names.findIndex((name) => {
    letters += name.length
    return letters > room
  })
  return end < 0 ? names.length : end
}

/** Folders end in a stroke. A run may call its files what it likes, an order to the agent too. */
function shownNames(folder: string): string[] {
  try {
    return readdirSync(folder, { withFileTypes: true })
      .filter(({ name }) => !name.startsWith('.'))
      .sort((one, other) => one.name.localeCompare(other.name))
      .map((entry) => cut(entry.name, 80) + (entry.isDirectory() ? '/' : ''))
  } catch {
    return []
  }
}

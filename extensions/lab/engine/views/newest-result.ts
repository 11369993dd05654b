import { line } from '#packages/contracts'
import { readCard } from '../cards/cards.ts'
import { cardsFromReply } from '../cards/reply.ts'
import { numbersIn, resultsDir } from '../cards/results-folder.ts'
import { sessionOf } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import type { HomeCard } from '../types/views.ts'
import { shortCard } from './short-card.ts'

const MOST_LINE = 120

/** An experiment’s newest card that reads, with what was last said there; undefined without either. */
export function newestResult(experiment: string, pile: string): HomeCard['result'] {
  const newest = newestSoundCard(pile)
  const words = line(lastReply(experiment, pile).split('\n', 1)[0], MOST_LINE)
  if (newest) {
    const { n, card } = newest
    return { n, line: words || card.says || card.title || '', card: shortCard(card) }
  }
  return words ? { n: 0, line: words, card: { kind: 'words', text: words } } : undefined
}

function newestSoundCard(pile: string) {
  for (const n of numbersIn(resultsDir(pile)).toReversed()) {
    const card = readCard(pile, `results/${n}/result.json`)
    if (card) return { n, card }
  }
  return undefined
}

/** The words of the agent’s last reply, or the title of its first card that has one. */
function lastReply(experiment: string, pile: string): string {
  const { entries } = lab().e.sessions
  // The “+” has SQLite look among the session’s entries, not among all replies there are.
  const which = "session = ? and +kind = 'assistant'"
  const [reply] = entries.find(which, [sessionOf(experiment)], 'rowid desc', 1)
  const parts = cardsFromReply((reply?.kind === 'assistant' && reply.text) || '', pile)
  const texts = parts.map((part) => (part.kind === 'words' ? part.text : part.card.title))
  return texts.find((text) => text?.trim())?.trim() ?? ''
}

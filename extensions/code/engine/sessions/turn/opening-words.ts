import type { UserEntry } from '#packages/sessions'
import type { CodeSession } from '../../types.ts'
import { type Attached, entriesOf } from '../thread.ts'

export interface OpeningWords extends Required<Attached> {
  /** The ids of their entries. */
  entries: string[]
  text: string
}

/**
 * What a turn begins with: words of earlier turns that the helper never read, then the turn’s own.
 * A helper that knows nothing of the session, since it never got as far as one of its own, is told
 * all that the person said.
 */
export function openingWords(session: CodeSession, { all = false } = {}): OpeningWords {
  const unread = new Set(session.unread)
  const words = entriesOf(session.id)
    .filter((entry): entry is UserEntry => entry.kind === 'user')
    .filter(({ id, exchange }) => all || exchange === session.turns || unread.has(id))
  const pathsOf = (field: 'files' | 'images') => [
    ...new Set(words.flatMap((one) => one[field] ?? [])),
  ]
  return {
    entries: words.map(({ id }) => id),
    text: words.flatMap(({ text }) => text || []).join('\n\n'),
    files: pathsOf('files'),
    images: pathsOf('images'),
  }
}

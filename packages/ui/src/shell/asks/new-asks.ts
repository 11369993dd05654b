import type { Ask } from '#packages/contracts'

/** Which ask shows itself over the Stage. */
export interface NewAsks {
  shown?: Ask
  /** Ids of those that wait and that the person knows of. */
  aside: readonly string[]
}

/**
 * What follows from the asks that wait, and from the ids of those that stand elsewhere on screen.
 * What waited before the window was opened isn’t new. One is shown at a time, the oldest first, and
 * stays when it is answered: then it says what came of it.
 */
export function newAsks(
  before: NewAsks | undefined,
  waiting: readonly Ask[],
  elsewhere: readonly string[],
): NewAsks {
  const aside = waiting
    .map(({ id }) => id)
    .filter((id) => !before || before.aside.includes(id) || elsewhere.includes(id))
  const isNew = ({ id }: Ask) => !aside.includes(id) && !elsewhere.includes(id)
  const { shown } = before ?? {}
  return { shown: shown && isNew(shown) ? shown : waiting.find(isNew), aside }
}

/** The one shown has gone: the person laid it aside, or has read what came of it. */
export function withoutShown({ shown, aside }: NewAsks, waiting: readonly Ask[]): NewAsks {
  return newAsks({ aside: shown ? [...aside, shown.id] : aside }, waiting, [])
}

import type { RemovingPreview } from '../../../engine/types.ts'

/** The kinds of work that a removal moves, by what becomes of them; what stops comes first. */
export function outcomesOf(moves: RemovingPreview['moves']) {
  const stopsFirst = moves.toSorted((a, b) => Number(a.to !== null) - Number(b.to !== null))
  const byOutcome = Map.groupBy(stopsFirst, ({ to }) =>
    to ? `${to.name} on ${to.provider} does this then, ${to.price}:` : 'Nobody does this then:',
  )
  return [...byOutcome].map(([outcome, same]) => ({
    outcome,
    work: same.map(({ label }) => label),
  }))
}

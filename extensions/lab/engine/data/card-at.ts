import { type LabCard, missing } from '#packages/contracts'
import { readCard } from '../cards/cards.ts'
import { pileFor } from '../places/workspace.ts'

/** Card `n` of an experiment with its title, else its kind; throws 404 when there is none. */
export function cardAt(
  experiment: string,
  n: number,
): { pile: string; card: LabCard; title: string } {
  const pile = pileFor(experiment)
  const isNumber = Number.isInteger(n) && n > 0
  const card = isNumber ? readCard(pile, `results/${n}/result.json`) : undefined
  if (!card) throw missing(`There is no card ${n} in this experiment.`)
  return { pile, card, title: card.title ?? card.kind }
}

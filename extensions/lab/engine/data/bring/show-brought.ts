import type { LabCard } from '#packages/contracts'
import { showCard } from '../../cards/cards.ts'
import { mark } from '../../places/sessions.ts'
import { pileFor } from '../../places/workspace.ts'
import { ranWords } from '../../runs/words.ts'
import type { Brought } from '../../types/bring.ts'

/** Writes into an experiment’s chat what was brought in, and shows its table: now, or in that exchange. */
export function showBrought(
  experiment: string,
  { record, card }: Pick<Brought, 'record' | 'card'>,
  exchange?: number,
) {
  mark(experiment, 'lab.run', ranWords(record), { n: record.n }, exchange)
  if (card) showDataset(experiment, card, exchange)
}

export function showDataset(experiment: string, card: LabCard, exchange?: number) {
  const answer = showCard(experiment, pileFor(experiment), { card })
  if (!answer.ok) return
  const { n, path } = answer
  mark(experiment, 'lab.card', card.title ?? 'A dataset', { n, path, kind: 'dataset' }, exchange)
}

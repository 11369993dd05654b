import type { LabCard } from '#packages/contracts'
import { showCard } from '../../cards/cards.ts'
import { mark } from '../../places/sessions.ts'
import { pileFor } from '../../places/workspace.ts'
import { ranWords } from '../../runs/words.ts'
import type { Brought } from '../../types/bring.ts'

/** Writes into an experiment’s chat what was brought in, and shows its table. */
export function showBrought(experiment: string, { record, card }: Brought) {
  mark(experiment, 'lab.run', ranWords(record), { n: record.n })
  if (card) showDataset(experiment, card)
}

export function showDataset(experiment: string, card: LabCard) {
  const shown = showCard(experiment, pileFor(experiment), { card })
  if (!shown.ok) return
  const { n, path } = shown
  mark(experiment, 'lab.card', card.title ?? 'A dataset', { n, path, kind: 'dataset' })
}

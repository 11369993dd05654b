import { basename } from 'node:path'
import type { LabCard } from '#packages/contracts'
import { readCard } from '../../cards/cards.ts'
import { recordOf } from '../../places/records.ts'
import { lab } from '../../state/lab.ts'

type CardOf<Kind> = Extract<LabCard, { kind: Kind }>

/** The newest card of its kind that the experiment showed, of those that fit. */
export function newestCard<Kind extends LabCard['kind']>(
  pile: string,
  kind: Kind,
  fits: (card: CardOf<Kind>) => boolean = () => true,
): CardOf<Kind> | undefined {
  const { lab_cards: cards } = lab().h.index
  const rows = cards.all('experiment = ? and kind = ?', [basename(recordOf(pile)), kind])
  for (const { n } of rows.toSorted((one, other) => other.n - one.n)) {
    const card = readCard(pile, `results/${n}/result.json`)
    if (card?.kind === kind && fits(card as CardOf<Kind>)) return card as CardOf<Kind>
  }
  return undefined
}

import type { LabCard } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { ShownFile } from '../types/cards.ts'

/** The card that a file of the place makes, by its name. */
export function fileCardOf(
  pile: string,
  file: string,
  title: string,
): { ok: true; card: LabCard } | { ok: false; line: string } {
  return notBuilt('fileCardOf', pile, file, title)
}

/** The files that a file’s card shows: itself, and a chart’s data. */
export function filesOfCard(pile: string, file: string): string[] {
  return notBuilt('filesOfCard', pile, file)
}

/** Shows a file of the place as a card, which always shows it as it is; gives the card’s number. */
export function showFile(experiment: string, pile: string, shown: ShownFile): number {
  return notBuilt('showFile', experiment, pile, shown)
}

/** The files shown so far, by their cards’ numbers. */
export function shownFiles(pile: string): (ShownFile & { n: number })[] {
  return notBuilt('shownFiles', pile)
}

import type { LabCard } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { FileRows, ShowAnswer } from '../types/cards.ts'

/**
 * Shows a card in an experiment: the card itself, or the JSON file of the place that holds one. What is
 * refused takes no number.
 */
export function showCard(
  experiment: string,
  pile: string,
  shown: { card: unknown } | { path: string },
): ShowAnswer {
  return notBuilt('showCard', experiment, pile, shown)
}

/** The card at a path as it reads now; undefined when it can’t be read. */
export function readCard(pile: string, path: string): LabCard | undefined {
  return notBuilt('readCard', pile, path)
}

/** A page of a table file’s rows; undefined for Parquet, which the bench’s Python reads. */
export function fileRows(file: string, from = 0, count = 5): FileRows | undefined {
  return notBuilt('fileRows', file, from, count)
}

import { join } from 'node:path'
import { diskFiles } from '#packages/store'
import { foldersIn } from '../places/place-records.ts'
import { recordOf } from '../places/records.ts'

export function resultsDir(pile: string): string {
  return join(recordOf(pile), 'results')
}

/** The numbers of the cards in a folder of results, from the first to the last. */
export function numbersIn(folder: string): number[] {
  return foldersIn(folder)
    .filter((name) => /^\d+$/.test(name))
    .map(Number)
    .sort((one, other) => one - other)
}

/** The number of the next card: the highest is always the newest. */
export function nextResult(pile: string): number {
  return (numbersIn(resultsDir(pile)).at(-1) ?? 0) + 1
}

export function resultFiles(pile: string, n: number) {
  return diskFiles(join(resultsDir(pile), String(n)))
}

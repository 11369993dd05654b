import { join } from 'node:path'
import { diskFiles } from '#packages/store'
import { foldersIn } from '../places/place-records.ts'
import { recordOf } from '../places/records.ts'

/** The numbers of the cards shown so far, from the first to the last. */
export function resultNumbers(pile: string): number[] {
  return foldersIn(join(recordOf(pile), 'results'))
    .filter((name) => /^\d+$/.test(name))
    .map(Number)
    .sort((one, other) => one - other)
}

/** The number of the next card: the highest is always the newest. */
export function nextResult(pile: string): number {
  return (resultNumbers(pile).at(-1) ?? 0) + 1
}

export function resultFiles(pile: string, n: number) {
  return diskFiles(join(recordOf(pile), 'results', String(n)))
}

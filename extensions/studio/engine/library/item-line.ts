import { dateWords, took } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { LibraryItem } from '../types/item.ts'
import { isGif } from './item-of.ts'
import { nameOf } from './name-of.ts'

const KINDS = { image: 'photo', video: 'video', sound: 'sound', dataset: 'dataset' }

/** An item in one line, for whoever can’t see it: "Beach, photo, 4032 × 3024, May 12, 2024". */
export function lineOf(item: LibraryItem): string {
  const { kind, width, height, seconds, takenAt, state } = item
  return [
    nameOf(item),
    isGif(item) ? 'GIF' : KINDS[kind],
    width && height && `${width} × ${height}`,
    seconds && took(seconds),
    takenAt && dateWords(takenAt, { dateStyle: 'medium' }),
    state && placeWords(state),
  ]
    .filter(Boolean)
    .join(', ')
}

function placeWords(state: NonNullable<LibraryItem['state']>): string {
  if (state === 'trash') return `in ${platformWords().trash}`
  return state === 'stash' ? 'on the Stash' : 'its file is missing'
}

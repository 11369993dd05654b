import { indexShelves } from '../places/index-shelves.ts'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'

/** After each write of `shelf.json`. */
export function shelfChanged() {
  indexShelves(lab().h)
  changed('shelf')
}

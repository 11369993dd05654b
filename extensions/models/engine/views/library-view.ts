import { notHereYet } from '../not-here-yet.ts'
import type { LibraryView } from '../types.ts'

export async function libraryView(): Promise<LibraryView> {
  return notHereYet('libraryView')
}

import { notBuilt } from '../state/not-built.ts'

/** The `LibraryView` as JSON, put together from each item’s text: it is asked for after every change. */
export function libraryView(): string {
  return notBuilt('libraryView')
}

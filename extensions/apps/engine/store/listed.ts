import { notBuilt } from '../not-built.ts'
import type { FoundAnswer, ListedExtension } from '../types/store.ts'

/** The store’s extensions in its order, each with its place on the rail. */
export function listed(): ListedExtension[] {
  return notBuilt('listed')
}

/** Whether every word stands in what an extension is, works with or does. */
export function matches(
  entry: Pick<ListedExtension, 'id' | 'name' | 'line' | 'works'>,
  words: string,
): boolean {
  return notBuilt('matches', entry, words)
}

/** The store’s extensions that match the words; all without any. */
export function found(q: string): FoundAnswer {
  return notBuilt('found', q)
}

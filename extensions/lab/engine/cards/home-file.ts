import { notBuilt } from '../state/not-built.ts'
import type { HomeFile } from '../types/cards.ts'

/** The one gate for paths of the Lab’s home that somebody names. A folder only where a `place` will do. */
export function homeFile(path: string, options: { place?: boolean } = {}): HomeFile {
  return notBuilt('homeFile', path, options)
}

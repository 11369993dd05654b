import { notBuilt } from '../../not-built.ts'

/** A folder in words: "Documents › reports", "~/code", or its path. */
export function folderWords(path: string): string {
  return notBuilt('a folder in words', path)
}

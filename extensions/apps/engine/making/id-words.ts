import { notBuilt } from '../not-built.ts'

/** What the id of an extension begins as that was asked for in these words. */
export function idWords(words: string): string {
  return notBuilt('idWords', words)
}

import { notBuilt } from '../../not-built.ts'

/** Writes the programs that stand first on a helper’s PATH; gives their folder in the cache. */
export function writeShim(cache: string): string {
  return notBuilt('a helper’s programs', cache)
}

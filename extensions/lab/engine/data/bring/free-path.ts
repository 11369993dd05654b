import { notBuilt } from '../../not-built.ts'

/** The path, or the first free one with "-2", "-3" … before its ending. */
export function freePath(pile: string, path: string): string {
  return notBuilt('a free path', pile, path)
}

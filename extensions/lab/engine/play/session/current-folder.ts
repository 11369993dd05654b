import type { PlaySession } from '../../types/play.ts'

/** The folder that a card’s program is in: the one that it last told, else where it started. */
export function currentFolder({ term, blocks, start }: PlaySession): string {
  return term?.cwd ?? blocks.cwd ?? start
}

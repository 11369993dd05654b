import { notBuilt } from '../not-built.ts'
import type { MineRow } from '../types/mine.ts'
import type { Piece } from '../types/seen.ts'

/** What a path of an extension’s folder stands for; `content` is what was written there. */
export function pieceOf(
  path: string,
  extension: Pick<MineRow, 'id' | 'name'>,
  content?: string,
): Piece {
  return notBuilt('pieceOf', path, extension, content)
}

import { isUtf8 } from 'node:buffer'
import { readFileSync } from 'node:fs'
import { keep, keepPieces } from '../folder/keep.ts'
import type { NormaliseOptions } from '../types/index.ts'
import { piecesOf } from './pieces-of.ts'
import { scrubText } from './scrub.ts'

/** Keeps a file that was made, a text scrubbed; answers its digest. */
export function keepFile(dir: string, path: string, options: NormaliseOptions): string {
  const [first] = piecesOf(path)
  // No text holds a zero, and every video does: one of some gigabytes doesn’t fit into memory.
  if (first?.includes(0)) {
    const pieces = keepPieces(dir)
    for (const piece of piecesOf(path)) pieces.add(piece)
    return pieces.end()
  }
  const bytes = readFileSync(path)
  return keep(dir, isUtf8(bytes) ? scrubText(bytes.toString(), options) : bytes)
}

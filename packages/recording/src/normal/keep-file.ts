import { isUtf8 } from 'node:buffer'
import { closeSync, openSync, readFileSync, readSync } from 'node:fs'
import { keep, keepPieces } from '../folder/keep.ts'
import type { NormaliseOptions } from '../types/index.ts'
import { scrubText } from './scrub.ts'

const PIECE = 1024 * 1024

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

/** Each is to be used before the next is read. */
function* piecesOf(path: string): Generator<Buffer> {
  const file = openSync(path, 'r')
  const piece = Buffer.alloc(PIECE)
  try {
    for (let length = readSync(file, piece); length > 0; length = readSync(file, piece)) {
      yield piece.subarray(0, length)
    }
  } finally {
    closeSync(file)
  }
}

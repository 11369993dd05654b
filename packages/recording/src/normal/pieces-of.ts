import { closeSync, openSync, readSync } from 'node:fs'

const PIECE = 256 * 1024

/** A file’s bytes, bit by bit: no buffer holds two gigabytes. Each is to be used before the next. */
export function* piecesOf(path: string): Generator<Buffer, undefined> {
  const file = openSync(path, 'r')
  const piece = Buffer.allocUnsafeSlow(PIECE)
  try {
    for (let length = readSync(file, piece); length > 0; length = readSync(file, piece)) {
      yield piece.subarray(0, length)
    }
  } finally {
    closeSync(file)
  }
}

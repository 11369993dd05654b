import { closeSync, fstatSync, openSync, readSync } from 'node:fs'

/** Lines of an output that the thread quotes. */
export const QUOTED = 12
/** Bytes of such a line. */
const MOST_LINE = 2000
const LINE_FEED = 10

export interface Quote {
  out: string[]
  /** How many lines follow. */
  more: number
}

/** Reads a file’s first lines; each time only what was written since the last one. */
export function firstOutput(path: string): () => Quote {
  const out: string[] = []
  let lines = 0
  let through = 0
  let endsEmpty = false

  function take(bytes: Buffer) {
    let start = 0
    for (let end = bytes.indexOf(LINE_FEED); end >= 0; end = bytes.indexOf(LINE_FEED, start)) {
      if (out.length < QUOTED) {
        out.push(bytes.toString('utf8', start, Math.min(end, start + MOST_LINE)))
      }
      lines += 1
      endsEmpty = end === start
      start = end + 1
    }
    through += start
  }

  return () => {
    take(bytesFrom(path, through))
    const whole = endsEmpty ? lines - 1 : lines
    return { out: out.slice(0, whole), more: Math.max(0, whole - out.length) }
  }
}

function bytesFrom(path: string, from: number): Buffer {
  let file: number | undefined
  try {
    file = openSync(path, 'r')
    const bytes = Buffer.alloc(fstatSync(file).size - from)
    return bytes.subarray(0, readSync(file, bytes, 0, bytes.length, from))
  } catch {
    // Nothing was printed, or the run’s files are gone.
    return Buffer.alloc(0)
  } finally {
    if (file !== undefined) closeSync(file)
  }
}

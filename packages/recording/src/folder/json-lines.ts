import { closeSync, openSync, writeFileSync } from 'node:fs'
import { piecesOf } from '../normal/pieces-of.ts'
import { lineSplitter } from './line-splitter.ts'

/*
 * A day’s requests to models hold their whole chats: together they come to more letters than one text
 * can have.
 */

/** The values of a file with one a line, blank lines passed over. Who takes only the first reads little. */
export function* readLines(file: string): Generator<unknown, undefined> {
  const lines: string[] = []
  const splitter = lineSplitter((line) => lines.push(line))
  for (const piece of piecesOf(file)) {
    splitter.take(piece)
    yield* valuesOf(lines.splice(0))
  }
  splitter.flush()
  yield* valuesOf(lines)
}

export function writeLines(file: string, values: unknown[]): void {
  const open = openSync(file, 'w')
  try {
    for (const value of values) writeFileSync(open, `${JSON.stringify(value)}\n`)
  } finally {
    closeSync(open)
  }
}

function* valuesOf(lines: string[]): Generator<unknown, undefined> {
  for (const line of lines) if (line.trim()) yield JSON.parse(line)
}

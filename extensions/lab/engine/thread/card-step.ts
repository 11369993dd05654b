import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { present } from '#packages/contracts'
import { cardBase } from '../cards/card-files.ts'
import { readCard } from '../cards/cards.ts'
import { fileRows } from '../cards/file-rows.ts'
import { cardOfFile, filesOfCard } from '../cards/shown-files.ts'
import { fileAt } from '../cards/table-text.ts'
import type { FileRows } from '../types/cards.ts'
import type { ThreadArgs } from '../types/thread.ts'
import type { ThreadStep } from '../types/thread-view.ts'
import type { StepReader } from './step-reader.ts'

const TABLE = /\.(?:csv|tsv|jsonl|parquet)$/i

/** Bytes of a table whose first rows are shown at once: all its rows are counted for it. */
const MOST_TABLE = 4 * 1024 * 1024

interface CardMark {
  at: number
  text: string
  args: ThreadArgs['lab.card']
}

/** A card that was shown, as its files are now. They are read again only when one of them changed. */
export function cardStep(mark: CardMark): StepReader {
  let last: { pile: string; files: string[]; stamp: string; step: ThreadStep } | undefined
  return ({ pile }) => {
    if (last?.pile !== pile || last.stamp !== stampOf(last.files)) {
      const files = cardFiles(pile, mark)
      const stamp = stampOf(files)
      last = { pile, files, stamp, step: readStep(pile, mark) }
    }
    return { steps: [last.step], open: true }
  }
}

function readStep(pile: string, { at, text, args }: CardMark): ThreadStep {
  const { n, path, file: isFile } = args
  const card = isFile ? cardOfFile(pile, path, text) : readCard(pile, path)
  if (!card) return { kind: 'quiet', at, text: `A card that is gone: ${text}` }
  const grid = isFile && card.kind === 'file' ? gridOf(join(pile, path)) : undefined
  return present<ThreadStep>({ kind: 'card', at, card, n, path, grid })
}

/** The first rows of a table; none of Parquet, which only the bench’s Python reads. */
function gridOf(file: string): FileRows | undefined {
  if (!TABLE.test(file) || Number(fileAt(file)?.size ?? 0) > MOST_TABLE) return undefined
  try {
    return fileRows(file)
  } catch {
    return undefined
  }
}

/** The files that the card is read from: its own, and a chart’s data. */
function cardFiles(pile: string, { args: { path, file: isFile } }: CardMark): string[] {
  if (isFile) return filesOfCard(pile, path).map((file) => join(pile, file))
  const card = join(cardBase(pile, path), path)
  const data = join(dirname(card), 'data.csv')
  return existsSync(data) ? [card, data] : [card]
}

function stampOf(files: readonly string[]): string {
  return files
    .map((path) => {
      const file = fileAt(path)
      return file ? [file.dev, file.ino, file.size, file.mtimeNs].join(' ') : ''
    })
    .join('\n')
}

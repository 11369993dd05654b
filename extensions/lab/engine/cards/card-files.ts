import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { isRecord, type LabCard, messageOf, parseLabCard } from '#packages/contracts'
import { isLight } from '#packages/extension-sdk/src/light-json.ts'
import { readInPlace } from '../places/file-in-place.ts'
import { inPile } from '../places/paths.ts'
import { recordOf } from '../places/records.ts'
import { firstCsvRows } from './first-csv-rows.ts'
import { tableText } from './table-text.ts'

/*
 * The files that cards name: in the experiment’s place, or of a card shown before in its record. Both are
 * read as what a run may have left there.
 */

/** As many as a card may have. */
const MOST_ROWS = 5000
/** Bytes of a chart’s data, which hold more rows than that. */
export const MOST_DATA = 32 * 1024 * 1024
/** Bytes of a card. */
const MOST_CARD = 10 * 1024 * 1024

/**
 * The folder that the path starts from: the record for "results/<n>/…", unless it is a file that a run
 * wrote to a folder of that name. A shown card’s own file is never that.
 */
export function cardBase(pile: string, path: string): string {
  const [start, card] = /^results\/\d+\/(result\.json$)?/.exec(path) ?? []
  const record = recordOf(pile)
  return card || (start && existsSync(join(record, path))) ? record : pile
}

function isThere(pile: string, path: string): boolean {
  const rel = inPile(pile, path)
  return rel !== undefined && readInPlace(cardBase(pile, rel), rel, 0) !== undefined
}

/** What a folder’s JSON file says, or why it can’t be told; undefined when there is none. */
export function readCardJson(
  folder: string,
  path: string,
): { value: unknown } | { problem: string } | undefined {
  const bytes = readInPlace(folder, path, MOST_CARD)
  if (!bytes) return undefined
  const text = bytes.toString()
  try {
    if (!isLight(text)) return { problem: 'it holds too much' }
    return { value: JSON.parse(text) }
  } catch (error) {
    return { problem: messageOf(error) }
  }
}

/** The line on the first file that a sound, video or picture card names and that isn’t there. */
export function missingFile(pile: string, card: LabCard): string | undefined {
  if (card.kind !== 'sound' && card.kind !== 'video' && card.kind !== 'picture') return undefined
  const files = [['path', card.path] as const]
  const gone = [...files, ...(card.kind === 'video' ? posterOf(card) : [])].find(
    ([, file]) => !isThere(pile, file),
  )
  if (!gone) return undefined
  const [field, file] = gone
  return `A ${card.kind} card’s “${field}” names ${file}, which isn’t a file of this experiment.`
}

function posterOf({ poster }: { poster?: string }) {
  return poster === undefined ? [] : [['poster', poster] as const]
}

/** A chart’s data file as a path from the place; it lies beside the card’s own file. */
export function dataPath(pile: string, cardFile: string, data: string): string | undefined {
  return inPile(pile, join(dirname(cardFile), data))
}

/** The rows of a chart’s data file in a folder; undefined when it isn’t there. */
export function chartRows(folder: string, path: string, chart: unknown) {
  const text = tableText(folder, path, MOST_DATA)
  return text === undefined ? undefined : firstCsvRows(text, MOST_ROWS, columnsDrawn(chart))
}

function columnsDrawn(chart: unknown): string[] {
  const { x, y, color, columns } = isRecord(chart) ? chart : {}
  const more = Array.isArray(columns)
    ? columns.map((column) => isRecord(column) && column.name)
    : []
  return [x, y, color, ...more].filter((name) => typeof name === 'string')
}

/** The name of the data file that a chart still needs its rows from. */
export function dataToRead(card: unknown): string | undefined {
  if (!isRecord(card) || card.kind !== 'chart' || card.rows !== undefined) return undefined
  return typeof card.data === 'string' ? card.data : undefined
}

/** The checked card; undefined when it is none. */
export function soundCard(value: unknown): LabCard | undefined {
  const answer = parseLabCard(value)
  return answer.ok ? answer.card : undefined
}

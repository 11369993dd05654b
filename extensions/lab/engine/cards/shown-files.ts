import { existsSync } from 'node:fs'
import { basename, extname, join } from 'node:path'
import {
  isRecord,
  type LabCard,
  type LabCardAnswer,
  parseLabCard,
  present,
} from '#packages/contracts'
import { readInPlace } from '../places/file-in-place.ts'
import { indexCard } from '../places/indexed.ts'
import { inPile, reallyInside } from '../places/paths.ts'
import type { ShownFile } from '../types/cards.ts'
import { chartRows, dataPath, dataToRead, readCardJson } from './card-files.ts'
import { nextResult } from './results-folder.ts'
import { keepShown, shownFiles } from './shown-records.ts'
import { fileAt, linesIn } from './table-text.ts'

const CHART = /\.chart\.json$/i

const KINDS = {
  picture: ['.png', '.jpg', '.jpeg', '.gif', '.webp', '.svg'],
  sound: ['.wav', '.aif', '.aiff', '.mp3', '.m4a', '.ogg'],
  video: ['.mp4', '.mov', '.webm'],
  words: ['.md', '.markdown', '.txt'],
}

/** Bytes of a text that is shown as a card; of a longer one its beginning is. */
const MOST_WORDS = 1_000_000

/** The kind of card that a file makes, by its name. */
export function fileCardKind(name: string): string {
  if (CHART.test(name)) return 'chart'
  const ending = extname(name).toLowerCase()
  return Object.entries(KINDS).find(([, ends]) => ends.includes(ending))?.[0] ?? 'file'
}

/** The card that a file of the place makes, by its name. */
export function fileCardOf(pile: string, file: string, title: string): LabCardAnswer {
  const rel = inPile(pile, file)
  const path = rel === undefined ? undefined : join(pile, rel)
  if (rel === undefined || path === undefined || !readInPlace(pile, rel, 0)) {
    const isThere = path !== undefined && reallyInside(pile, path) && existsSync(path)
    return refuse(isThere ? `${file} isn’t a file.` : `There is no ${file} in the place.`)
  }
  const name = title.trim() || basename(rel)
  if (CHART.test(rel)) return chartOf(pile, rel, name)

  const kind = fileCardKind(rel)
  const size = Number(fileAt(path)?.size ?? 0)
  if (kind === 'words') {
    const text = linesIn(readInPlace(pile, rel, MOST_WORDS), size > MOST_WORDS)
    return parseLabCard({ kind, title: name, text })
  }
  const type = extname(rel).slice(1).toLowerCase() || undefined
  const facts = kind === 'file' ? { size, type } : {}
  return parseLabCard(present({ kind, title: name, path: rel, ...facts }))
}

function chartOf(pile: string, file: string, title: string): LabCardAnswer {
  const json = readCardJson(pile, file)
  if (!json) return refuse(`There is no ${file} in the place.`)
  if ('problem' in json) return refuse(`${file} is not JSON: ${json.problem}.`)
  if (!isRecord(json.value)) {
    return refuse(`${file} is one object: { "mark", "x", "y", and "rows" or "data" }.`)
  }
  const card = { ...json.value, kind: 'chart', title }
  const data = dataToRead(card)
  if (data === undefined) return parseLabCard(card)
  const table = dataPath(pile, file, data)
  const rows = table === undefined ? undefined : chartRows(pile, table, card)
  if (!rows) {
    const isThere = table !== undefined && readInPlace(pile, table, 0) !== undefined
    const why = isThere ? 'has too many columns for a chart' : 'isn’t beside it'
    return refuse(`${file} names ${data} as its data, which ${why}.`)
  }
  return parseLabCard({ ...card, rows })
}

function refuse(line: string): LabCardAnswer {
  return { ok: false, line }
}

/** The same; undefined when the file makes none. */
export function cardOfFile(pile: string, file: string, title: string): LabCard | undefined {
  const answer = fileCardOf(pile, file, title)
  return answer.ok ? answer.card : undefined
}

/** The files that a file’s card shows: itself, and a chart’s data. */
export function filesOfCard(pile: string, file: string): string[] {
  const json = CHART.test(file) ? readCardJson(pile, file) : undefined
  const value = json && 'value' in json && isRecord(json.value) ? json.value : {}
  const data = typeof value.data === 'string' ? dataPath(pile, file, value.data) : undefined
  return data === undefined ? [file] : [file, data]
}

/** Shows a file of the place as a card, which always shows it as it is; gives the card’s number. */
export function showFile(experiment: string, pile: string, shown: ShownFile): number {
  const { path, title, kind, made_by: maker, run } = shown
  const earlier = shownFiles(pile).find((file) => file.path === path)
  const source =
    maker === undefined ? { made_by: earlier?.made_by, run: earlier?.run } : { made_by: maker, run }
  const n = earlier?.n ?? nextResult(pile)
  const at = earlier?.at ?? shown.at
  keepShown(pile, n, present({ path, title, kind, at, ...source }))
  indexCard(experiment, n)
  return n
}

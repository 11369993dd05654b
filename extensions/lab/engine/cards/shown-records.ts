import { statSync } from 'node:fs'
import { isRecord } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { diskFiles } from '#packages/store'
import type { ShownFile } from '../types/cards.ts'
import { numbersIn, resultFiles, resultsDir } from './results-folder.ts'

/*
 * `results/<n>/shown.json`, of which an experiment may have thousands. The engine alone writes them, and a
 * number keeps its file, so each is read once.
 */

interface ShownRecords {
  /** Tells the folder from another experiment’s that comes to lie there. */
  folder: string
  /** Undefined for a number that shows a card of its own. */
  files: Map<number, ShownFile | undefined>
}

/** By the folders of the results. */
const records = perEngine(() => new Map<string, ShownRecords>())

/** The files shown so far, by their cards’ numbers. */
export function shownFiles(pile: string): (ShownFile & { n: number })[] {
  const folder = resultsDir(pile)
  const { files } = recordsIn(folder)
  return numbersIn(folder).flatMap((n) => {
    if (!files.has(n)) files.set(n, readShown(folder, n))
    const file = files.get(n)
    return file ? { ...file, n } : []
  })
}

/** The file that a card shows; undefined when it shows none. */
export function shownOf(pile: string, n: number): ShownFile | undefined {
  return readShown(resultsDir(pile), n)
}

export function keepShown(pile: string, n: number, file: ShownFile) {
  resultFiles(pile, n).writeJson('shown.json', file)
  recordsIn(resultsDir(pile)).files.set(n, file)
}

function recordsIn(folder: string): ShownRecords {
  const { ino, birthtimeMs } = statSync(folder, { throwIfNoEntry: false }) ?? {}
  const stamp = `${ino} ${birthtimeMs}`
  const last = records().get(folder)
  if (last?.folder === stamp) return last
  const fresh: ShownRecords = { folder: stamp, files: new Map() }
  records().set(folder, fresh)
  return fresh
}

function readShown(folder: string, n: number): ShownFile | undefined {
  const json = diskFiles(folder).readJson(`${n}/shown.json`)
  const isFile = isRecord(json) && typeof json.path === 'string' && typeof json.title === 'string'
  return isFile ? (json as unknown as ShownFile) : undefined
}

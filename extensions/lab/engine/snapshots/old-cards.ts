import { constants, copyFileSync, lstatSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, parseJson } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { readInPlace } from '../places/file-in-place.ts'
import { nameFrom } from '../places/names.ts'
import { foldersIn } from '../places/place-records.ts'

/** A file, and what was made of it. */
export interface Copied {
  from: string
  to: string
}

/**
 * Puts the cards that an old experiment showed into its place, each with its files. These are copies of
 * their own: whoever changes one doesn’t change what the record shows. `names` has the cards’ files.
 */
export function addOldCards(old: string, place: string) {
  const copies: Copied[] = []
  const names = new Map<number, string>()
  const results = join(old, 'results')
  const numbers = foldersIn(results).filter((name) => /^\d+$/.test(name))
  for (const number of numbers.sort((one, other) => Number(one) - Number(other))) {
    const folder = join(results, number)
    const card = parseJson(readInPlace(folder, 'result.json')?.toString() ?? '')
    const { title, kind, data } = isRecord(card) ? card : {}
    const stem = nameFrom(typeof title === 'string' && title.trim() ? title : `card ${number}`)
    const renamed = new Map<unknown, string>()
    for (const file of cardFileNames(folder)) {
      const [own, ending] = file === 'data.csv' ? [stem, '.csv'] : splitName(file)
      const name = freeAt(place, own, ending)
      copyFileSync(join(folder, file), join(place, name), constants.COPYFILE_EXCL)
      copies.push({ from: join(folder, file), to: join(place, name) })
      renamed.set(file, name)
    }
    if (!isRecord(card)) continue
    const word = typeof kind === 'string' && /^[\w-]+$/.test(kind) ? kind : 'card'
    const name = freeAt(place, stem, `.${word}.json`)
    const file = renamed.get(data)
    diskFiles(place).writeJson(name, file === undefined ? card : { ...card, data: file })
    names.set(Number(number), name)
  }
  return { copies, names }
}

function cardFileNames(folder: string): string[] {
  return readdirSync(folder, { withFileTypes: true })
    .filter((entry) => entry.isFile() && !['result.json', '.DS_Store'].includes(entry.name))
    .map(({ name }) => name)
}

/** The stem, and the ending with its dot. */
function splitName(name: string): [string, string] {
  const dot = name.lastIndexOf('.')
  return dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, '']
}

function freeAt(folder: string, stem: string, ending: string): string {
  for (let count = 1; ; count++) {
    const name = count === 1 ? `${stem}${ending}` : `${stem}-${count}${ending}`
    if (!lstatSync(join(folder, name), { throwIfNoEntry: false })) return name
  }
}

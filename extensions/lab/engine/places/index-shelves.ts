import { readShelf } from '../shelf/shelf-file.ts'
import type { ShelfRow } from '../types/places.ts'
import type { LabHandle } from '../types/state.ts'
import {
  dataNames,
  functionNames,
  modelNames,
  readDataOrigin,
  readFunctionCard,
  readModelCard,
  readToolCard,
  toolNames,
} from './shelves.ts'

/** Fills the index of the shelves anew. Call it whenever something comes onto one, or leaves it. */
export function indexShelves({ files, index }: LabHandle) {
  const { root } = files.work('Lab')
  index.lab_shelf.batch(() => {
    index.lab_shelf.clear()
    for (const row of rowsOf(root)) index.lab_shelf.put(row)
  })
}

function* rowsOf(root: string): Generator<ShelfRow> {
  for (const name of modelNames(root)) {
    const card = readModelCard(root, name)
    if (card) yield row('model', name, card, card.kept ?? card.pulled)
  }
  for (const name of dataNames(root)) {
    const origin = readDataOrigin(root, name)
    if (origin) yield row('data', name, origin, origin.kept)
  }
  for (const name of functionNames(root)) {
    const card = readFunctionCard(root, name)
    // One written by hand may go by its folder alone.
    if (card) yield row('function', card.name ?? `lab.${name}`, card, card.kept)
  }
  for (const name of toolNames(root)) {
    const card = readToolCard(root, name)
    if (card) yield row('tool', name, card, card.kept)
  }
  const { tools, folded } = readShelf(root)
  for (const tool of tools) yield row('added', tool.id, tool, tool.added)
  for (const section of folded) yield row('fold', section, { section })
}

function row(shelf: ShelfRow['shelf'], name: string, card: unknown, time = ''): ShelfRow {
  return { id: `${shelf}:${name}`, shelf, name, card, at: Date.parse(time) || 0 }
}

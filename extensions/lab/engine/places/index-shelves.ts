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
    for (const row of indexRows(root)) index.lab_shelf.put(row)
  })
}

function* indexRows(root: string): Generator<ShelfRow> {
  for (const name of modelNames(root)) {
    const card = readModelCard(root, name)
    if (card) yield indexRow('model', name, card, card.kept ?? card.pulled)
  }
  for (const name of dataNames(root)) {
    const origin = readDataOrigin(root, name)
    if (origin) yield indexRow('data', name, origin, origin.kept)
  }
  for (const name of functionNames(root)) {
    const card = readFunctionCard(root, name)
    // One written by hand may go by its folder alone.
    if (card) yield indexRow('function', card.name ?? `lab.${name}`, card, card.kept)
  }
  for (const name of toolNames(root)) {
    const card = readToolCard(root, name)
    if (card) yield indexRow('tool', name, card, card.kept)
  }
  const { tools, folded } = readShelf(root)
  for (const tool of tools) yield indexRow('added', tool.id, tool, tool.added)
  for (const section of folded) yield indexRow('fold', section, { section })
}

function indexRow(shelf: ShelfRow['shelf'], name: string, card: unknown, time = ''): ShelfRow {
  return { id: `${shelf}:${name}`, shelf, name, card, at: Date.parse(time) || 0 }
}

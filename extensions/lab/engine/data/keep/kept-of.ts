import { dataNames, functionNames, modelNames, toolNames } from '../../places/shelves.ts'
import { pileFor } from '../../places/workspace.ts'
import { lab } from '../../state/lab.ts'
import type { KeptNote } from '../../types/shelf.ts'
import { keptIn } from './kept-notes.ts'

const NAMES: Record<KeptNote['kind'], (root: string) => string[]> = {
  model: modelNames,
  function: (root) => functionNames(root).map((name) => `lab.${name}`),
  data: dataNames,
  tool: toolNames,
}

/** What was kept of an experiment and is still on its shelf. */
export function keptOf(experiment: string): Pick<KeptNote, 'kind' | 'name'>[] {
  const { root } = lab()
  const notes = keptIn(pileFor(experiment))
  const onShelves = Object.entries(NAMES).flatMap(([kind, namesOf]) =>
    notes.some((note) => note.kind === kind) ? namesOf(root).map((name) => `${kind}:${name}`) : [],
  )
  // Removed from its shelf and kept again, it has two notes.
  const things = new Map(notes.map(({ kind, name }) => [`${kind}:${name}`, { kind, name }]))
  return [...things].filter(([id]) => onShelves.includes(id)).map(([, thing]) => thing)
}

import { statSync } from 'node:fs'
import { join } from 'node:path'
import { newestFirst } from './newest-first.ts'
import { placeEntries } from './place-entries.ts'
import { weightsAmong } from './saved-models.ts'

/** The paths of weights and saved models in a place, the newest first. */
export async function weightsIn(pile: string): Promise<string[]> {
  const { folders, files } = weightsAmong(await placeEntries(pile))
  return newestFirst(pile, [...folders.keys(), ...files], (path) => {
    const parts = folders.get(path) ?? [path]
    return Math.max(...parts.map((part) => changedAt(join(pile, part))))
  })
}

/** Milliseconds; 0 for a file that is gone meanwhile. */
export function changedAt(path: string): number {
  return statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0
}

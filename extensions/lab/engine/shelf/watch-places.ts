import { mkdirSync } from 'node:fs'
import { basename } from 'node:path'
import { messageOf, present } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { watchFolder } from '#packages/os'
import { placeChanged, placesChanged } from '../cards/live-places.ts'
import { documentsDir, drawersDir } from '../places/folders.ts'
import { changed } from '../state/changed.ts'
import { hooks } from '../state/hooks.ts'
import { lab } from '../state/lab.ts'

const watches = perEngine((): (() => void)[] => [])

/** A run that writes a log there keeps automations from no other file. */
const DOCUMENTS_WAIT_MS = 250

/** Draws the Shelf anew when something changes in Documents or Drawers, and what reads its files. */
export function watchPlaces() {
  unwatchPlaces()
  const { root, log } = lab()

  function watchOne(folder: string, heard: (paths?: string[]) => void, mostWaitMs?: number) {
    const name = basename(folder)
    // A full watch table is no reason to stop: the Shelf reads its folders whenever it is drawn.
    let line = `${name} isn’t watched; the Shelf reads it when it is drawn`
    const onError = (error: unknown) => log(`lab: ${line}: ${messageOf(error)}`)
    try {
      mkdirSync(folder, { recursive: true })
    } catch (error) {
      onError(error)
    }
    watches().push(watchFolder(folder, heard, present({ onError, mostWaitMs })))
    line = `the watch on ${name} stopped`
  }

  const heardDocuments = (paths?: string[]) => {
    changed('shelf')
    if (paths) for (const path of paths) placeChanged(path)
    else placesChanged()
    hooks.documentsChanged(paths ?? [])
  }
  watchOne(documentsDir(root), heardDocuments, DOCUMENTS_WAIT_MS)
  watchOne(drawersDir(root), () => changed('shelf'))
}

export function unwatchPlaces() {
  for (const stop of watches().splice(0)) stop()
}

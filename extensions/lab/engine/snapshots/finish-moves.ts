import { existsSync, lstatSync, renameSync, rmSync } from 'node:fs'
import { basename, join } from 'node:path'
import { experimentsDir, placesDir, threadsDir } from '../places/folders.ts'
import { indexCards, indexExperiment } from '../places/indexed.ts'
import { foldersIn, isExperiment, isId, readPlace, writePlace } from '../places/place-records.ts'
import { lab } from '../state/lab.ts'
import { filesUnder, whereTo } from './old-files.ts'

/**
 * Ends the moves of old experiments that a crash broke off between their last steps. Without it the files
 * would get a second place, or the old ones come back once the experiment is deleted. Call it before
 * anything opens an experiment.
 */
export function finishMoves() {
  const { root, log } = lab()
  for (const id of foldersIn(experimentsDir(root)).filter(isId)) {
    try {
      nameRecord(id)
      const record = join(threadsDir(root), id)
      const place = movedTo(record)
      if (!place || !isExperiment(place)) continue
      if (isAsMoved(id, record)) removeOld(id)
      indexExperiment(id)
      indexCards(id)
    } catch (error) {
      log(`lab: ${id}: its move into Documents wasn’t finished`, error)
    }
  }
}

/** Removes the old folder of an experiment that has moved, and notes that the move is done. */
export function removeOld(id: string) {
  const { root, log } = lab()
  try {
    rmSync(join(experimentsDir(root), id), { recursive: true })
    const record = readPlace(root, id)
    if (record) writePlace(root, id, { ...record, moving: undefined })
  } catch (error) {
    log(`lab: ${id}: moved, but its old place wasn’t removed`, error)
  }
}

/** Gives the record its name, where the place has its own already. */
function nameRecord(id: string) {
  const { root } = lab()
  const staged = join(threadsDir(root), `.moving-${id}`)
  const place = movedTo(staged)
  if (!place || existsSync(join(threadsDir(root), id))) return
  if (existsSync(join(placesDir(root), `.moving-${id}`)) || !isExperiment(place)) return
  if (isAsMoved(id, staged)) renameSync(staged, join(threadsDir(root), id))
}

/** The place that a record names whose move isn’t done. */
function movedTo(record: string): string | undefined {
  const { root } = lab()
  const { moving, place } = readPlace(root, basename(record)) ?? {}
  return moving && place !== undefined ? join(placesDir(root), place) : undefined
}

/** Whether the old folder has nothing that isn’t in the new ones. */
function isAsMoved(id: string, record: string): boolean {
  const old = join(experimentsDir(lab().root), id)
  const since = lstatSync(join(record, 'place.json')).mtimeMs
  return filesUnder(old).every((path) => {
    const where = whereTo(path)
    if (!where) return true
    const file = lstatSync(join(old, path))
    if (file.ctimeMs < since) return true
    const folder = where === 'record' ? record : movedTo(record)
    const twin = folder && lstatSync(join(folder, path), { throwIfNoEntry: false })
    return twin ? twin.ino === file.ino && twin.dev === file.dev : false
  })
}

import { perEngine } from '#packages/engine'
import { idOfPlace, pileOf, placeRecords } from '../places/place-records.ts'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'
import { filesOfCard } from './shown-files.ts'
import { shownFiles } from './shown-records.ts'

/** Milliseconds in which changes are gathered. */
const WAIT = 150

/** The files that changed in each place since its last look, by the place’s name. */
const changes = perEngine(() => new Map<string, Set<string>>())

/**
 * A path from Documents changed: the thread whose cards read it is drawn anew. Never throws. Thousands
 * come at once, so whose place it is is looked up when they are gathered.
 */
export function placeChanged(path: string) {
  const [folder, place, ...rest] = path.replaceAll('\\', '/').split('/')
  if (folder !== 'Experiments') return
  if (place) fileChanged(place, rest.join('/'))
  else placesChanged()
}

/** Anything in Documents may have changed. */
export function placesChanged() {
  for (const { place } of placeRecords(lab().root).values()) fileChanged(place, '')
}

/** An empty path stands for the place itself. */
function fileChanged(place: string, file: string) {
  const gathered = changes().get(place)
  if (gathered) {
    gathered.add(file)
    return
  }
  changes().set(place, new Set([file]))
  setTimeout(() => drawAnew(place), WAIT).unref()
}

function drawAnew(place: string) {
  const files = changes().get(place)
  changes().delete(place)
  try {
    const experiment = idOfPlace(lab().root, place)
    if (files && experiment !== undefined && cardsRead(experiment, files)) {
      changed('thread', experiment, true)
    }
  } catch {
    // Its place went meanwhile.
  }
}

function cardsRead(experiment: string, files: Set<string>): boolean {
  const pile = pileOf(lab().root, experiment)
  return shownFiles(pile).some(({ path }) =>
    filesOfCard(pile, path).some((file) => withFolders(file).some((one) => files.has(one))),
  )
}

/** The file and the folders that hold it: of a folder that went, only its own path is told. */
function withFolders(file: string): string[] {
  const names = file.split('/')
  return ['', ...names.map((_, n) => names.slice(0, n + 1).join('/'))]
}

import { perEngine } from '#packages/engine'
import { indexExperiment } from '../places/indexed.ts'
import { idOfPlace, pileOf, placeRecords } from '../places/place-records.ts'
import { lookForPlaces } from '../places/workspace.ts'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'
import { filesOfCard } from './shown-files.ts'
import { shownFiles } from './shown-records.ts'

/** Milliseconds in which changes are gathered. */
const WAIT = 150

/** Milliseconds after which a place is looked for again that waited for its snapshot. */
const AGAIN = 1000

const looking = perEngine(() => ({ isDue: false }))

/** The files that changed in each place since its last look, by the place’s name. */
const changes = perEngine(() => new Map<string, Set<string>>())

/**
 * A path from Documents changed: the thread whose cards read it is drawn anew. Never throws. Thousands
 * come at once, so whose place it is is looked up when they are gathered.
 */
export function placeChanged(path: string) {
  const [folder, place, ...rest] = path.replaceAll('\\', '/').split('/')
  if (folder !== 'Experiments') return
  if (rest.length === 0) lookSoon()
  if (place) fileChanged(place, rest.join('/'))
  else placesChanged()
}

/** Anything in Documents may have changed. */
export function placesChanged() {
  lookSoon()
  for (const { place } of placeRecords(lab().root).values()) fileChanged(place, '')
}

/** Has the list of experiments follow the person, who renamed or removed folders. */
function lookSoon(wait = WAIT) {
  const looks = looking()
  if (looks.isDue) return
  looks.isDue = true
  setTimeout(() => {
    looks.isDue = false
    const { closed, log } = lab()
    if (closed.aborted) return
    try {
      if (lookForPlaces()) lookSoon(AGAIN)
    } catch (error) {
      log('lab: the places in Documents weren’t looked for', error)
    }
  }, wait).unref()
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
    if (!files || experiment === undefined) return
    if (files.has('question.md')) {
      indexExperiment(experiment)
      changed('experiments')
    }
    if (cardsRead(experiment, files)) changed('thread', experiment, true)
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

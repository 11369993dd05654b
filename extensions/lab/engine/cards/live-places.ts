import { basename } from 'node:path'
import { perEngine } from '#packages/engine'
import { placesDir } from '../places/folders.ts'
import { idOfPlace, pileOf } from '../places/place-records.ts'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'
import { filesOfCard, shownFiles } from './shown-files.ts'

/** Milliseconds in which changes are gathered. */
const WAIT = 150

/** The paths that changed in an experiment’s place since its last look, by its id. */
const changes = perEngine(() => new Map<string, Set<string>>())

/** A path from Documents changed: the thread whose cards read it is drawn anew. Never throws. */
export function placeChanged(path: string) {
  try {
    const place = placeFileOf(path)
    if (!place) return
    const { experiment, file } = place
    const gathered = changes().get(experiment)
    if (gathered) {
      gathered.add(file)
      return
    }
    changes().set(experiment, new Set([file]))
    setTimeout(() => drawAnew(experiment), WAIT).unref()
  } catch {
    // The watch goes on.
  }
}

function placeFileOf(path: string): { experiment: string; file: string } | undefined {
  const [folder, place, ...rest] = path.replaceAll('\\', '/').split('/')
  const { root } = lab()
  if (!place || rest.length === 0 || folder !== basename(placesDir(root))) return undefined
  const experiment = idOfPlace(root, place)
  return experiment === undefined ? undefined : { experiment, file: rest.join('/') }
}

function drawAnew(experiment: string) {
  const files = changes().get(experiment)
  changes().delete(experiment)
  try {
    if (files && cardsRead(experiment, files)) changed('thread', experiment, true)
  } catch {
    // Its place went meanwhile.
  }
}

function cardsRead(experiment: string, files: Set<string>): boolean {
  const pile = pileOf(lab().root, experiment)
  return shownFiles(pile).some(({ path }) =>
    filesOfCard(pile, path).some((file) => files.has(file)),
  )
}

import { existsSync, readdirSync, statSync } from 'node:fs'
import { basename, join } from 'node:path'
import { isRecord, present } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import type { PlaceRecord } from '../types/places.ts'
import { experimentsDir, placesDir, threadsDir } from './folders.ts'

const ID = /^[a-z0-9][a-z0-9-]{0,79}$/

/** Whether it can be an experiment’s id, which never changes. */
export function isId(id: string): boolean {
  return ID.test(id)
}

/**
 * Each `place.json` as it was read last, by its path: every step with an experiment asks for it. It counts
 * only for the very file that it was read from, so engines may share it.
 */
const placeJsons = new Map<string, { stamp: string; json: unknown }>()

function placeJson(folder: string): unknown {
  const path = join(folder, 'place.json')
  const file = statSync(path, { throwIfNoEntry: false })
  const last = placeJsons.get(path)
  const stamp = file && [file.dev, file.ino, file.size, file.mtimeMs].join(' ')
  if (last && last.stamp === stamp) return last.json
  placeJsons.delete(path)
  if (!stamp) return undefined
  const json = diskFiles(folder).readJson('place.json')
  placeJsons.set(path, { stamp, json })
  return json
}

/** Undefined when there is none, or it can’t be read. */
export function readPlace(root: string, id: string): PlaceRecord | undefined {
  const json = placeJson(join(threadsDir(root), id))
  if (!isRecord(json)) return undefined
  const { place, next, named: isNamed, made: at, folder, moving: isMoving } = json
  if (typeof place !== 'string' || !isName(place)) return undefined
  const isMoved =
    typeof next === 'string' &&
    isName(next) &&
    !existsSync(join(placesDir(root), place)) &&
    isExperiment(join(placesDir(root), next))
  return present({
    place: isMoved ? next : place,
    named: isMoved || isNamed === true ? true : undefined,
    made: typeof at === 'number' ? at : undefined,
    folder: typeof folder === 'string' ? folder : undefined,
    moving: isMoving === true ? true : undefined,
  })
}

export function writePlace(root: string, id: string, record: PlaceRecord) {
  const folder = record.folder ?? folderStamp(root, record.place)
  diskFiles(join(threadsDir(root), id)).writeJson('place.json', present({ ...record, folder }))
  owners.set(join(placesDir(root), record.place), id)
}

/** Tells a place from all other folders, whatever it is called; undefined where the disk can’t. */
export function folderStamp(root: string, place: string): string | undefined {
  const path = join(placesDir(root), place)
  const { ino, birthtimeMs } = statSync(path, { throwIfNoEntry: false }) ?? {}
  return ino && birthtimeMs ? `${ino} ${birthtimeMs}` : undefined
}

/** Every experiment that has a place of its own, by its id. */
export function placeRecords(root: string): Map<string, PlaceRecord> {
  const records = new Map<string, PlaceRecord>()
  for (const id of foldersIn(threadsDir(root))) {
    const record = isId(id) ? readPlace(root, id) : undefined
    if (record) records.set(id, record)
  }
  return records
}

/**
 * The experiment of each place, by the place’s path. An answer counts only when the record still says
 * the same, so engines may share it.
 */
const owners = new Map<string, string>()

/** The experiment whose place is the folder of that name. */
export function idOfPlace(root: string, name: string): string | undefined {
  const folder = placesDir(root)
  const place = join(folder, name)
  const owner = owners.get(place)
  if (owner !== undefined && readPlace(root, owner)?.place === name) return owner
  owners.delete(place)
  for (const [id, record] of placeRecords(root)) owners.set(join(folder, record.place), id)
  return owners.get(place)
}

/** Where an experiment’s files lie, or a new one’s would. */
export function pileOf(root: string, id: string): string {
  const record = readPlace(root, id)
  if (record) return join(placesDir(root), record.place)
  const old = join(experimentsDir(root), id)
  return isExperiment(old) ? old : join(placesDir(root), id)
}

/** What makes a folder an experiment is its question. */
export function isExperiment(pile: string): boolean {
  return existsSync(join(pile, 'question.md'))
}

/** Every experiment’s id, sorted. */
export function experimentIds(root: string): string[] {
  const records = placeRecords(root)
  const ids = [...records]
    .filter(([, { place }]) => isExperiment(join(placesDir(root), place)))
    .map(([id]) => id)
  const old = foldersIn(experimentsDir(root)).filter(
    (id) => isId(id) && !records.has(id) && isExperiment(join(experimentsDir(root), id)),
  )
  return [...ids, ...old].sort()
}

/** The names of the folders in one; none when it can’t be read. */
export function foldersIn(folder: string): string[] {
  try {
    return readdirSync(folder, { withFileTypes: true })
      .filter((entry) => entry.isDirectory())
      .map(({ name }) => name)
  } catch {
    return []
  }
}

/** It names a folder right here. */
function isName(name: string) {
  return basename(name) === name && !['', '.', '..'].includes(name)
}

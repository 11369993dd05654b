import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { PlaceRecord } from '../types/places.ts'
import { placesDir } from './folders.ts'
import { uniquePlace } from './names.ts'
import { folderStamp, foldersIn, placeRecords, writePlace } from './place-records.ts'

/**
 * Has the records name their places as the person calls them now: somebody who renames one in Documents
 * keeps the experiment, and a copy isn’t one. Gives the experiments whose places have other names.
 */
export function followPlaces(root: string, mayFollow = (_id: string) => true): string[] {
  const names = new Map<string, string>()
  for (const name of foldersIn(placesDir(root))) {
    const stamp = folderStamp(root, name)
    if (stamp) names.set(stamp, name)
  }
  const records = [...placeRecords(root)]
  const placeNow = ({ folder }: PlaceRecord) => (folder ? names.get(folder) : undefined)
  const ownNames = new Set(records.flatMap(([, record]) => placeNow(record) ?? []))

  const followed: string[] = []
  for (const [id, record] of records) {
    const place = placeNow(record)
    if (place === record.place || !mayFollow(id)) continue
    if (place) writePlace(root, id, { ...record, place, named: true })
    else if (!existsSync(join(placesDir(root), record.place))) continue
    else if (ownNames.has(record.place)) {
      // Its own folder is gone, and another experiment’s has the name.
      writePlace(root, id, { ...record, place: uniquePlace(root, record.place) })
    } else {
      // Such as one that came back from a backup.
      const folder = folderStamp(root, record.place)
      if (folder !== record.folder) writePlace(root, id, { ...record, folder })
      continue
    }
    followed.push(id)
  }
  return followed
}

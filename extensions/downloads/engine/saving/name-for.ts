import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { cleanName } from '../records/clean-name.ts'
import { isRecordName } from '../records/places.ts'
import { downloads } from '../state/downloads.ts'

const LONGEST = 120

/** A name without an ending that no file, record or download under way has in the folder. */
export function nameFor(dir: string, title: string, exts: string[]): string {
  const name = cleanName(title, LONGEST) || 'Download'
  const going = downloads()
    .rows.all("state = 'downloading'")
    .filter((record) => record.dir === dir)
    // Most disks take “Tea” and “tea” for one name.
    .map(({ base }) => base?.toLowerCase())
  const isTaken = (base: string) =>
    isRecordName(base) ||
    going.includes(base.toLowerCase()) ||
    exts.some((ext) => existsSync(join(dir, ext ? `${base}.${ext}` : base)))

  let base = name
  for (let count = 2; isTaken(base); count++) base = `${name} (${count})`
  return base
}

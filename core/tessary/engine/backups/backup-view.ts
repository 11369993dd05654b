import { join } from 'node:path'
import { present } from '#packages/contracts'
import { backupFileName } from '#packages/contracts/tessary-crypto.ts'
import { homeNamed } from '../device/home.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { handedBy } from './handed-by.ts'
import { lately } from './lately.ts'
import { startOfFile } from './picked-files.ts'
import { placeShown } from './place.ts'
import { type HandedBackup, newestNumber, recordOf } from './records.ts'
import { underWay } from './under-way.ts'

export function backupView(n: FeatureState) {
  const record = recordOf(n)
  const { last, restored, handed, owed = [] } = record
  const { work, failed } = underWay(n)
  return present({
    place: placeView(record.place) ?? null,
    file: backupFileName(homeName(n)),
    last: last ? { n: last.n, at: last.at, size: last.size, holds: last.holds } : null,
    newest: newestNumber(record),
    work: work ?? null,
    failed,
    handed: handed ? handedView(n, handed) : null,
    restored: restored ? { n: restored.n, at: restored.at, holds: restored.holds } : null,
    owed: owed.length,
  })
}

function handedView(n: FeatureState, { n: number, at, place, file, key }: HandedBackup) {
  const isHere = key && !recordOf(n).restored ? handedIsHere(n) : undefined
  return present({
    by: handedBy(n),
    n: number,
    at,
    place: placeView(place),
    file,
    key,
    found: isHere,
  })
}

function placeView(path: string | undefined) {
  return path === undefined ? undefined : { path, shown: placeShown(path) }
}

const homeName = lately('reading the home’s name', async (n) => (await homeNamed(n)).name)

/** Whether the backup that another computer told of lies here too, as in a synced folder. */
const handedIsHere = lately('looking for the other computer’s backup', async (n) => {
  const { place, file } = recordOf(n).handed ?? {}
  if (!place || !file) return undefined
  return startOfFile(join(place, file), 1).then(
    () => true,
    () => undefined,
  )
})

import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { dataDir, modelsDir } from '../places/folders.ts'
import { foldersIn, pileOf } from '../places/place-records.ts'
import { readRecord } from '../places/records.ts'
import { lab } from '../state/lab.ts'
import { PART } from './download.ts'
import { halfData } from './half-data.ts'
import { landed } from './landed.ts'
import { openPulls, pullTold } from './open-pulls.ts'

/** Tells what a quit or crash cut off, and removes what it left of files. Call it before any pull begins. */
export async function startPulls() {
  const { root } = lab()
  for (const pull of openPulls()) {
    const { experiment, n } = pull
    const record = readRecord(pileOf(root, experiment), n)
    if (record) landed(experiment, pull, record)
    else pullTold(pull)
  }
  const cache = join(modelsDir(root), 'hf')
  for (const name of foldersIn(cache)) await removeParts(join(cache, name, 'blobs'))
  for (const shelf of Object.keys(halfData())) await removeParts(join(dataDir(root), shelf))
}

/** They may be gigabytes, and begin anew anyway. */
async function removeParts(folder: string) {
  const paths = await readdir(folder, { recursive: true }).catch(() => [])
  for (const path of paths) if (path.endsWith(PART)) await rm(join(folder, path), { force: true })
}

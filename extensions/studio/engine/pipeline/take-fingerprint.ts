import { stat } from 'node:fs/promises'
import { fileOf } from '../library/file-of.ts'
import { enqueue } from '../queue/enqueue.ts'
import { imagePhash, videoHashes } from '../reading/fingerprint.ts'
import { thumbPath } from '../state/paths.ts'
import type { ItemChange, LibraryItem } from '../types/item.ts'
import type { JobContext } from '../types/job.ts'
import { itemOfJob, saveFacts } from './save-facts.ts'

/** How many times the longer side may be the shorter: a thumbnail of a longer strip shows too little. */
const LONGEST_SHAPE = 4

/** Takes the fingerprints by which an item’s copies are known. */
export async function takeFingerprint(context: JobContext) {
  const item = itemOfJob(context)
  const fingerprints = await fingerprintsOf(item, context)
  if (saveFacts(context, item, { ...fingerprints, hashed: true })) enqueue('dedupe')
}

async function fingerprintsOf(item: LibraryItem, context: JobContext): Promise<ItemChange> {
  const { kind, seconds = 0 } = item
  if (kind === 'image') return { phash: await imagePhash(await quickest(item), context) }
  if (kind !== 'video') return {}
  const hashes = await videoHashes(fileOf(item), seconds, context)
  return { phash: hashes[1], vhash: hashes.join() }
}

/** A photo’s thumbnail, which is read in a tenth of the time, if it shows the photo as it is now. */
async function quickest(item: LibraryItem): Promise<string> {
  const { id, width = 0, height = 0, picture } = item
  const file = fileOf(item)
  const isStrip = Math.max(width, height) > LONGEST_SHAPE * Math.min(width, height)
  if (picture || isStrip) return file
  const thumb = thumbPath(id)
  const [photo, small] = await Promise.all([stat(file), stat(thumb).catch(() => undefined)])
  // Unlike the time of its content, nobody can set the time at which a file was last changed.
  return small && small.mtimeMs > photo.ctimeMs ? thumb : file
}

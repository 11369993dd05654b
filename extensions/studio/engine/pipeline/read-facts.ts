import { messageOf, present } from '#packages/contracts'
import { fileOf } from '../library/file-of.ts'
import { enqueue } from '../queue/enqueue.ts'
import { probeImage, probeSound, probeVideo } from '../reading/probe.ts'
import type { ItemChange, LibraryItem } from '../types/item.ts'
import type { JobContext, MediaWork } from '../types/job.ts'
import { mayHaveCuts } from './may-have-cuts.ts'
import { measuredLength } from './measured-length.ts'
import { itemOfJob, saveFacts } from './save-facts.ts'
import { takenFor } from './taken-for.ts'

/** Reads what a new file is, and queues the rest of its reading. */
export async function readFacts(context: JobContext) {
  const item = itemOfJob(context)
  let facts: ItemChange
  try {
    facts = await factsIn(item, context)
  } catch (error) {
    saveFacts(context, item, { error: messageOf(error) })
    throw error
  }
  const read = { ...facts, dated: true, probed: true, error: undefined }
  const current = saveFacts(context, item, read)
  if (current) queueNext(current, context.job.priority)
}

/** What an item’s file says of itself. */
export async function factsIn(item: LibraryItem, work: MediaWork): Promise<ItemChange> {
  const file = fileOf(item)
  if (item.kind === 'sound') {
    const facts = await probeSound(file, work)
    const length = facts.seconds ?? (await measuredLength(file, 'sound', work)) ?? undefined
    return { ...facts, seconds: length, takenAt: null }
  }
  const isVideo = item.kind === 'video'
  const { width, height, duration, codec, fps, takenAt } = await (isVideo
    ? probeVideo(file, work)
    : probeImage(file, work))
  const seconds = duration ?? (isVideo ? await measuredLength(file, 'picture', work) : null)
  const facts = present({
    width: width ?? undefined,
    height: height ?? undefined,
    seconds: seconds ?? undefined,
    codec: codec ?? undefined,
    fps: fps ?? undefined,
  })
  return { ...facts, takenAt: takenFor(item, takenAt) }
}

function queueNext(item: LibraryItem, priority: number) {
  const { id, kind, hidden } = item
  if (kind !== 'sound') {
    // What is on the screen shows right after its facts, not once all others there have theirs.
    enqueue('thumb', id, priority <= 1 ? { priority: 0 } : {})
  }
  enqueue('hash', id)
  if (mayHaveCuts(item)) enqueue('scenes', id)
  if (kind === 'video' && !hidden) enqueue('proxy', id)
}

import { existsSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { library } from '../library/library.ts'
import { enqueue } from '../queue/enqueue.ts'
import { inSlices } from '../state/in-slices.ts'
import { proxyPath, thumbPath } from '../state/paths.ts'
import { studio } from '../state/studio.ts'
import type { LibraryItem } from '../types/item.ts'
import type { JobType } from '../types/job.ts'
import { mayHaveCuts } from './may-have-cuts.ts'
import { isUndated } from './read-dates.ts'

/** What there is of an item already, apart from its record. */
interface Existing {
  thumb: boolean
  loop: boolean
  scenes: boolean
}

/** Jobs that are queued in one go. */
const BATCH = 200

/** Queues what an item still lacks. */
export function enqueueMissingFor(item: string) {
  const current = library().get(item)
  if (!current) return
  const existing = {
    thumb: existsSync(thumbPath(item)),
    loop: existsSync(proxyPath(item)),
    scenes: studio().scenes.get(item) !== null,
  }
  for (const type of missingWork(current, existing)) enqueue(type, item)
}

/** The same for all items, after a start: with one query and one listing of each cache folder. */
export async function enqueueMissing(): Promise<void> {
  const { dirs, jobs, scenes } = studio()
  const [thumbs, loops] = await Promise.all([namesIn(dirs.thumbs), namesIn(dirs.proxies)])
  const scored = new Set(scenes.sql<{ id: string }>('select id from @t').map(({ id }) => id))
  const missing: [JobType, string][] = []
  await inSlices(library().list(), (item) => {
    const { id } = item
    const existing = {
      thumb: thumbs.has(`${id}.jpg`),
      loop: loops.has(`${id}.mp4`),
      scenes: scored.has(id),
    }
    for (const type of missingWork(item, existing)) missing.push([type, id])
  })

  const batches = Array.from({ length: Math.ceil(missing.length / BATCH) }, (_, index) =>
    missing.slice(index * BATCH, (index + 1) * BATCH),
  )
  await inSlices(batches, (batch) => {
    jobs.batch(() => {
      for (const [type, id] of batch) enqueue(type, id)
    })
  })
  if (library().list().some(isUndated)) enqueue('dates')
}

/** A file that isn’t read yet lacks that alone: the rest follows from it. */
function missingWork(item: LibraryItem, existing: Existing): JobType[] {
  const { kind, state, probed, hashed, hidden, thumb, proxy, split = 'unknown' } = item
  if (state === 'trash' || state === 'missing') return []
  if (!probed) return ['probe']
  const jobs: JobType[] = hashed || kind === 'dataset' ? [] : ['hash']
  if (kind !== 'image' && kind !== 'video') return jobs
  if (!thumb || !existing.thumb) jobs.unshift('thumb')
  if (kind === 'video' && !hidden && !(proxy && existing.loop)) jobs.push('proxy')
  if (mayHaveCuts(item) && split === 'unknown' && !existing.scenes) jobs.push('scenes')
  return jobs
}

async function namesIn(folder: string): Promise<Set<string>> {
  return new Set(await readdir(folder).catch(() => []))
}

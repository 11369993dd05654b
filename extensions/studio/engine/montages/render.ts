import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { badInput, TessaryError } from '#packages/contracts'
import { Ids } from '#packages/store'
import { renderMontage } from '../encoding/render-montage.ts'
import { adopt } from '../library/adopt.ts'
import { fileOf } from '../library/file-of.ts'
import { enqueue } from '../queue/enqueue.ts'
import { registerHandler } from '../queue/handlers.ts'
import { changed, studio } from '../state/studio.ts'
import type { JobContext, StudioJob } from '../types/job.ts'
import type { MontagePart } from '../types/media.ts'
import type { MontageClip } from '../types/montage.ts'
import { MONTAGE_SIZES } from '../types/numbers.ts'
import { montageOf } from './montages.ts'
import { usableItem } from './usable-item.ts'

/** Queues the render of a montage as it is now. The job ends the run. */
export function renderMontageJob(montage: string, run?: string): StudioJob {
  const { name, shape, fit, clips } = montageOf(montage)
  if (clips.length === 0) throw badInput('Add some clips first.')
  const gone = clips.filter(({ item }) => !usableItem(item)).length
  if (gone > 0) {
    const [some, them] = gone === 1 ? ['1 clip is', 'it'] : [`${gone} clips are`, 'them']
    throw new TessaryError(`${some} no longer in the Library.`, {
      fix: `Take ${them} out of the montage first.`,
      status: 409,
    })
  }
  const payload = { montage, name, shape, fit, clips }
  const job = enqueue('render', undefined, { payload, run })
  if (!job) throw new TessaryError('The Tessary is closing.', { status: 503 })
  return job
}

/** Registers who renders them. */
export function registerMontages() {
  registerHandler('render', renderInto)
}

/** Makes a video of its own in the Library of the montage as it was when this was asked for. */
async function renderInto(job: JobContext<'render'>): Promise<void> {
  const { montage, name, shape, fit, clips } = job.payload
  const parts = clips.map(montagePart)
  const folder = join(studio().dirs.making, `montage-${Ids.hex(4)}`)
  const fields = {
    title: name.trim() || 'Montage',
    source: 'montage',
    split: 'none',
    from: { app: 'studio', label: 'A montage you made' },
  } as const
  try {
    await mkdir(folder, { recursive: true })
    const file = join(folder, 'montage.mp4')
    await renderMontage(parts, MONTAGE_SIZES[shape], fit, file, job)
    await adopt(file, 'video', fields, {
      signal: job.signal,
      done({ id }) {
        job.setResult(id)
        pointTo(montage, id)
      },
    })
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

function montagePart({ item: id, in: start, out: end }: MontageClip): MontagePart {
  const item = usableItem(id)
  if (!item) throw new Error('a clip’s source is no longer in the Library')
  return { file: fileOf(item), kind: item.kind === 'video' ? 'video' : 'image', start, end }
}

/** The montage may have been changed or deleted since. */
function pointTo(id: string, output: string) {
  const { e, montages } = studio()
  const montage = montages.get(id)
  if (montage) montages.put({ ...montage, output, rendered: e.store.now() })
  changed('montages', id)
}

import { encodeRanges } from '../encoding/encode-ranges.ts'
import { fileOf } from '../library/file-of.ts'
import { partOf } from '../state/part-of.ts'
import type { JobContext, MediaWork } from '../types/job.ts'
import type { RangeOptions } from '../types/media.ts'
import type { EditRequest } from '../types/tool.ts'
import { itemAtWork } from './item-at-work.ts'
import { adjustVideo } from './recipes/adjust-video.ts'
import { saveResult } from './save-result.ts'

/** The share of the work that comes before the colours. */
const CUTTING = 0.75

/** Saves what the person did in the editor. */
export async function runEdit(job: JobContext<'edit'>) {
  const item = await itemAtWork(job, 'video')
  const { mode, segments } = job.payload
  const seconds = segments.reduce((total, { start, end }) => total + end - start, 0)
  const result = { mode, kind: 'video', ending: '.mp4', suffix: 'edit', seconds } as const
  await saveResult(item, result, (out) => render(fileOf(item), job.payload, out, job), job)
}

async function render(file: string, request: EditRequest, out: string, work: MediaWork) {
  const { segments, adjust } = request
  const options = optionsOf(request)
  if (!adjust) return encodeRanges(file, out, segments, options, work)
  // It goes with the folder that the result is written in.
  const cut = `${out}-cut.mp4`
  await encodeRanges(file, cut, segments, options, partOf(work, 0, CUTTING))
  await adjustVideo(cut, out, adjust, partOf(work, CUTTING, 1))
}

function optionsOf({ mute, rotate, flip, stabilize, stabilizeZoom }: EditRequest): RangeOptions {
  const steady = stabilize !== 'off' && { level: stabilize, zoom: stabilizeZoom }
  return { mute, rotate, flip, ...(steady && { stabilize: steady }) }
}

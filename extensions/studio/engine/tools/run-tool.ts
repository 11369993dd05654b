import { fixed, pictures } from '#packages/media'
import { encodeRanges } from '../encoding/encode-ranges.ts'
import { fileOf } from '../library/file-of.ts'
import { writeFrame } from '../reading/write-frame.ts'
import type { LibraryItem } from '../types/item.ts'
import type { JobContext, MediaWork } from '../types/job.ts'
import { seamOf } from '../types/numbers.ts'
import type { ToolRequest } from '../types/tool.ts'
import { itemAtWork } from './item-at-work.ts'
import { changePhoto } from './recipes/change-photo.ts'
import { changeSpeed, slowDown } from './recipes/change-speed.ts'
import { changeVideo, SQUARE } from './recipes/change-video.ts'
import { compressVideo } from './recipes/compress-video.ts'
import { loopBackAndForth } from './recipes/loop-back-and-forth.ts'
import { loopSeamlessly } from './recipes/loop-seamlessly.ts'
import { makeGif } from './recipes/make-gif.ts'
import { silenceVideo } from './recipes/silence-video.ts'
import { videoSource } from './recipes/video-source.ts'
import { type Result, saveResult } from './save-result.ts'
import { toolRequest } from './tool-request.ts'

/** Carries out a quick tool’s job. */
export async function runTool(job: JobContext<'tool'>) {
  const item = await itemAtWork(job, 'item')
  // Asked for before the job ahead of it replaced the file: it may no longer fit.
  const request = await toolRequest(item, job.payload)
  const result = { ...resultOf(item, request), mode: request.mode }
  await saveResult(item, result, (out) => make(item, request, out, job), job)
}

/** What comes of a request, before any of it is made. */
function resultOf(item: LibraryItem, request: ToolRequest): Result {
  const { kind, seconds = 0 } = item
  const photo = { kind: 'image', ending: '.jpg' } as const
  const video = { kind: 'video', ending: '.mp4' } as const
  const same = kind === 'image' ? photo : video
  switch (request.tool) {
    case 'stabilize':
      return { ...video, suffix: 'stable' }
    case 'loop': {
      const { loop, repeat } = request
      return loop === 'seamless'
        ? { ...video, suffix: 'loop', seconds: (seconds - seamOf(seconds)) * repeat }
        : { ...video, suffix: 'bounce', seconds: 2 * seconds * repeat }
    }
    case 'speed':
      return { ...video, suffix: `speed${request.speed}x`, seconds: seconds / request.speed }
    case 'still': {
      const { t, frame } = request
      const ending = frame === undefined ? '.jpg' : '.png'
      return { ...photo, ending, suffix: `frame_${fixed(t, 2)}s`, clip: { start: t, end: t } }
    }
    case 'mute':
      return { ...video, suffix: 'silent' }
    case 'crop':
      return { ...same, suffix: 'crop' }
    case 'rotate':
      return { ...same, suffix: 'rotated' }
    case 'resize':
      return { ...same, suffix: `${request.size}${kind === 'image' ? 'px' : 'p'}` }
    case 'compress':
      return { ...video, suffix: request.targetMB ? `${request.targetMB}MB` : 'small' }
    case 'gif':
      return { ...photo, ending: '.gif', suffix: `gif_${fixed(request.gif.start, 1)}s` }
    case 'slowmo': {
      const { slow } = request
      const suffix = slow === 1 ? '60fps' : `slowmo${1 / slow}x`
      return { ...video, suffix, seconds: seconds / slow }
    }
  }
}

async function make(item: LibraryItem, request: ToolRequest, out: string, work: MediaWork) {
  switch (request.tool) {
    case 'stabilize':
      return steady(item, request, out, work)
    case 'loop': {
      const loop = request.loop === 'seamless' ? loopSeamlessly : loopBackAndForth
      return loop(item, request.repeat, out, work)
    }
    case 'speed':
      return changeSpeed(item, request.speed, out, work)
    case 'still':
      return grabStill(item, request, out, work)
    case 'mute':
      return silenceVideo(item, out, work)
    case 'crop':
    case 'rotate':
    case 'resize':
      return (item.kind === 'image' ? changePhoto : changeVideo)(item, request, out, work)
    case 'compress':
      return compressVideo(item, request.targetMB, out, work)
    case 'gif':
      return makeGif(item, request, out, work)
    case 'slowmo':
      return slowDown(item, request.slow, out, work)
  }
}

async function steady(
  item: LibraryItem,
  { level, zoom }: Extract<ToolRequest, { tool: 'stabilize' }>,
  out: string,
  work: MediaWork,
) {
  const { file, seconds } = await videoSource(item, work)
  await encodeRanges(file, out, [{ start: 0, end: seconds }], { stabilize: { level, zoom } }, work)
}

async function grabStill(
  item: LibraryItem,
  { t, frame }: Extract<ToolRequest, { tool: 'still' }>,
  out: string,
  { signal }: MediaWork,
) {
  const file = fileOf(item)
  if (frame !== undefined) {
    await pictures().write(file, out, { page: frame, format: 'png' }, signal)
    return
  }
  const { fps = 0 } = item
  // A little before the moment, or a rounded time misses its frame.
  const at = Math.max(0, t - 0.25 / (fps > 1 ? fps : 30))
  await writeFrame(file, out, { at, quality: 2, filter: SQUARE }, { signal })
}

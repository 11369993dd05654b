import { fixed, input } from '#packages/media'
import { encodeGraph } from '../../encoding/encode-graph.ts'
import { turnFilter } from '../../encoding/turn-filter.ts'
import type { LibraryItem } from '../../types/item.ts'
import type { MediaWork } from '../../types/job.ts'
import type { ToolRequest } from '../../types/tool.ts'
import { sizeOf } from '../size-of.ts'
import { videoSource } from './video-source.ts'

/** What changes a video’s picture and neither its length nor its sound. */
type PictureTool = Extract<ToolRequest, { tool: 'crop' | 'rotate' | 'resize' }>

/** The pixels of discs and old camcorders are wider than high, or the other way. */
export const SQUARE = 'scale=iw*sar:ih'

/** Crops, turns or resizes a video. */
export async function changeVideo(
  item: LibraryItem,
  request: PictureTool,
  out: string,
  work: MediaWork,
): Promise<void> {
  const { file, seconds, sound } = await videoSource(item, work)
  const filter = pictureFilter(item, request)
  const picture = `[0:v:0]setpts=PTS-STARTPTS,${SQUARE},${filter},setsar=1,format=yuv420p[v]`
  const heard = sound ? ';[0:a:0]asetpts=PTS-STARTPTS[a]' : ''
  await encodeGraph({ inputs: input(file), graph: picture + heard, sound, seconds }, out, work)
}

function pictureFilter(item: LibraryItem, request: PictureTool): string {
  switch (request.tool) {
    case 'rotate':
      return turnFilter(request.rotate, request.flip)
    case 'resize':
      return scaleTo(item, request.size)
    case 'crop': {
      const { x, y, w, h } = request.crop
      const [width, height] = [evenShare('iw', w), evenShare('ih', h)]
      return `crop=${width}:${height}:trunc(iw*${fixed(x, 5)}):trunc(ih*${fixed(y, 5)})`
    }
  }
}

/** Brings a video’s shorter side to so many pixels, or to one less: H.264 asks for even sides. */
export function scaleTo(item: LibraryItem, side: number): string {
  const even = Math.floor(side / 2) * 2
  return `scale=${sizeOf(item).isWide ? `-2:${even}` : `${even}:-2`}:flags=lanczos`
}

function evenShare(side: 'iw' | 'ih', share: number): string {
  return `'max(2,trunc(${side}*${fixed(share, 5)}/2)*2)'`
}

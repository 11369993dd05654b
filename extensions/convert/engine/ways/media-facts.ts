import { z } from 'zod'
import { ffprobe, input, run } from '#packages/media'
import type { FileFacts } from '../types/ways.ts'
import { mediaTool } from './media-tool.ts'

/** A file on a sleeping disk, and a damaged one that is read to its end. */
const MOST_MS = 20_000

const STREAM = z.object({
  codec_type: z.string().optional(),
  width: z.number().optional(),
  height: z.number().optional(),
  tags: z.object({ rotate: z.coerce.number().optional().catch(undefined) }).optional(),
  side_data_list: z.array(z.object({ rotation: z.number().optional() })).optional(),
})

/** https://ffmpeg.org/ffprobe.html#json */
const PROBE = z.object({
  format: z.object({ duration: z.coerce.number().optional().catch(undefined) }).optional(),
  streams: z.array(STREAM).default([]),
})

type Stream = z.output<typeof STREAM>

/** What ffprobe tells of a video or sound; nothing where there is no ffprobe. */
export async function mediaFacts(
  path: string,
  kind: 'video' | 'sound',
): Promise<Pick<FileFacts, 'width' | 'height' | 'seconds' | 'sound'>> {
  if (!mediaTool('ffprobe')) return {}
  const command = ffprobe('-print_format', 'json', '-show_format', '-show_streams', ...input(path))
  const answer = await run(command, { collectStdout: true, timeoutMs: MOST_MS })
  const { format, streams } = PROBE.parse(JSON.parse(answer || '{}'))
  const seconds = Math.round((format?.duration ?? 0) * 100) / 100
  return {
    // A sound’s only picture is its cover.
    ...(kind === 'video' && sizeIn(streams)),
    seconds: seconds > 0 ? seconds : undefined,
    sound: streams.some((stream) => stream.codec_type === 'audio'),
  }
}

/** As it is shown: phones film upright by turning. */
function sizeIn(streams: Stream[]) {
  const stream = streams.find(
    ({ codec_type, width, height }) => codec_type === 'video' && width && height,
  )
  if (!stream) return undefined
  const { width, height, tags, side_data_list = [] } = stream
  const turned =
    tags?.rotate ?? side_data_list.find(({ rotation }) => rotation !== undefined)?.rotation ?? 0
  return Math.abs(turned) % 180 === 90 ? { width: height, height: width } : { width, height }
}

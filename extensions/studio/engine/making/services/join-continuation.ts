import { ffmpeg, input, run } from '#packages/media'
import { hasAudio, probeVideo } from '../../reading/probe.ts'
import { even } from '../prices/shapes.ts'

const SOUND = 'aresample=48000,aformat=channel_layouts=stereo'
const ENCODED = [
  '-c:v',
  'libx264',
  '-preset',
  'veryfast',
  '-crf',
  '20',
  '-c:a',
  'aac',
  '-b:a',
  '160k',
]

/** One clip after the other, at the second one’s size. */
export async function joinContinuation(
  first: string,
  second: string,
  out: string,
  signal: AbortSignal,
) {
  const clips = await Promise.all(
    [first, second].map(async (file) => ({
      file,
      ...(await probeVideo(file, { signal })),
      heard: await hasAudio(file, { signal }),
    })),
  )
  const { width, height } = clips[1] ?? {}
  const size = `${even(width ?? 1280)}:${even(height ?? 720)}`
  const fit = `scale=${size}:force_original_aspect_ratio=decrease,pad=${size}:(ow-iw)/2:(oh-ih)/2`
  const streams = clips.flatMap(({ heard, duration }, index) => [
    `[${index}:v:0]${fit},setsar=1,fps=24,format=yuv420p[v${index}]`,
    heard
      ? `[${index}:a:0]${SOUND}[a${index}]`
      : `anullsrc=r=48000:cl=stereo,atrim=duration=${Math.max(0.1, duration ?? 0)}[a${index}]`,
  ])
  const joined = '[v0][a0][v1][a1]concat=n=2:v=1:a=1[v][a]'
  const filter = ['-filter_complex', [...streams, joined].join(';'), '-map', '[v]', '-map', '[a]']
  const inputs = clips.flatMap(({ file }) => input(file))
  await run(ffmpeg('-y', ...inputs, ...filter, ...ENCODED, '-movflags', '+faststart', out), {
    signal,
  })
}

import { join } from 'node:path'
import { ffmpeg, input, run as runProgram } from '#packages/media'
import type { MakingRunContext, ProviderOutput } from '../../types/run.ts'
import { chanceOf } from './chance.ts'
import { isSized, scaled, shapeFor, sizeByShortSide } from './sizes.ts'
import { takeTime } from './take-time.ts'

const MOST_SHORT_SIDE = 720
const MOST_SECONDS = 30
const H264 = ['-c:v', 'libx264', '-preset', 'veryfast', '-crf', '26', '-pix_fmt', 'yuv420p']

/** ffmpeg’s moving test picture; for a change of a clip, the clip itself in other colours. */
export async function mockVideo(ctx: MakingRunContext): Promise<ProviderOutput> {
  const { run, task, params, work, signal } = ctx
  await takeTime(ctx, 5000, 0.8)

  const chance = chanceOf(`${run.id}:${run.prompt}`)
  const seconds = Math.min(MOST_SECONDS, Math.max(1, params.seconds ?? 5))
  const tone = params.audio ? Math.round(220 + 440 * chance()) : undefined
  const [width, height] = videoSize(ctx)
  const clip = attachedClip(ctx)
  const file = join(work, 'mock.mp4')
  const output = [...H264, '-movflags', '+faststart', '-t', String(seconds), file]
  if (clip?.path && (task.id === 'vedit' || task.id === 'vup')) {
    const cover = `scale=${width}:${height}:force_original_aspect_ratio=increase,crop=${width}:${height}`
    const colours = task.id === 'vedit' ? `,hue=h=${Math.round(360 * chance())}:s=1.3` : ''
    const change = ['-vf', `${cover},setsar=1${colours},format=yuv420p`, '-c:a', 'aac']
    const streams = ['-map', '0:v:0', '-map', '0:a:0?']
    await runProgram(ffmpeg('-y', ...input(clip.path), ...streams, ...change, ...output), {
      signal,
    })
  } else {
    const picture = ['-f', 'lavfi', '-i', `testsrc2=s=${width}x${height}:r=24:d=${seconds}`]
    const sound = tone
      ? ['-f', 'lavfi', '-i', `sine=f=${tone}:r=48000:d=${seconds}`, '-c:a', 'aac', '-b:a', '128k']
      : []
    await runProgram(ffmpeg('-y', ...picture, ...sound, ...output), { signal })
  }
  ctx.progress(0.95)
  return { kind: 'video', file }
}

function videoSize(ctx: MakingRunContext) {
  const { task, params, inputs } = ctx
  const clip = attachedClip(ctx)
  if (task.id === 'vup' && isSized(clip)) {
    const most = MOST_SHORT_SIDE / Math.min(clip.width, clip.height)
    return scaled(clip, Math.min(params.scale ?? 2, most))
  }
  const photo = inputs.find(({ kind, path }) => kind === 'image' && path)
  const short = params.resolution === '480p' ? 480 : MOST_SHORT_SIDE
  return sizeByShortSide(shapeFor(params, [clip, photo]) ?? '16:9', short)
}

function attachedClip({ inputs }: MakingRunContext) {
  return inputs.find(({ kind, path }) => kind === 'video' && path)
}

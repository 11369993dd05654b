import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { messageOf, TessaryError } from '#packages/contracts'
import { ffmpeg, run, ToolMissing } from '#packages/media'
import { platformWords } from '#packages/os'
import type { PaintOptions } from '../types/painter.ts'
import { inScratch } from './in-scratch.ts'

/** An MP4 of the JPEGs that `paint` gives, in their order. */
export async function turnClip(
  fps: number,
  paint: (add: (jpeg: Buffer) => Promise<void>) => Promise<void>,
  { signal }: PaintOptions = {},
): Promise<Buffer> {
  // Asked first: the frames take minutes.
  await needFfmpeg()
  return inScratch(async (folder) => {
    let count = 0
    await paint((jpeg) => writeFile(join(folder, `f${`${count++}`.padStart(4, '0')}.jpg`), jpeg))
    const clip = join(folder, 'turn.mp4')
    await joinFrames(folder, clip, fps, signal)
    return readFile(clip)
  })
}

async function needFfmpeg() {
  try {
    await run(ffmpeg('-version'))
  } catch (error) {
    if (!(error instanceof ToolMissing)) throw error
    throw new TessaryError(`A clip needs ffmpeg, which isn’t on this ${platformWords().computer}`, {
      detail: error.message,
    })
  }
}

async function joinFrames(folder: string, clip: string, fps: number, signal?: AbortSignal) {
  // In a pattern of names, "%%" is a "%".
  const frames = join(folder.replaceAll('%', '%%'), 'f%04d.jpg')
  const video = ['-c:v', 'libx264', '-pix_fmt', 'yuv420p', '-crf', '20', '-movflags', '+faststart']
  let lastLine = ''
  try {
    await run(ffmpeg('-y', '-framerate', `${fps}`, '-i', frames, ...video, clip), {
      signal,
      onStderrLine(line) {
        lastLine = line.trim() || lastLine
      },
    })
  } catch (error) {
    signal?.throwIfAborted()
    throw new Error(`ffmpeg couldn’t make the clip: ${lastLine || messageOf(error)}`)
  }
}

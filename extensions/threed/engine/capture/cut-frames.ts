import { copyFile, mkdir, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { ffmpeg, input, ProcessError, run, ToolMissing } from '#packages/media'
import { changeModel, mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import { wayWords } from '../models/words.ts'
import type { StageKit } from '../types/make.ts'
import { FEWEST, MOST } from './price-of-capture.ts'
import type { PhotosToUse } from './run-object-capture.ts'

/** Cuts a model’s video into the photos that it is captured from, as a stage of its make. */
export async function cutFrames(
  id: string,
  video: string,
  folder: string,
  kit: StageKit,
): Promise<PhotosToUse> {
  const count = await kit.timed('frames', 'Cut the video into frames, on this Mac', async () => {
    const names = await framesOf(video, folder, kit.signal)
    const [first] = names
    if (!first || names.length < FEWEST) {
      throw new Error(
        `The video gave ${names.length} different frames, and ${FEWEST} are needed: film it more slowly, all the way around it, for a minute or so.`,
      )
    }
    const still = threed().files.path(`${mustModel(id).folder}/made-from/frame.jpg`)
    await copyFile(join(folder, first), still)
    kit.signal.throwIfAborted()
    noteFrames(id, names.length)
    return names.length
  })
  return { folder, words: `${count} frames` }
}

function noteFrames(id: string, count: number) {
  changeModel(id, ({ from, making }) => {
    const counted = { ...from, count }
    const way = wayWords(counted)
    return { from: { ...counted, way }, making: making && { ...making, way } }
  })
}

/** Two frames a second, without those that look like the one before, and no more than are used. */
export async function framesOf(
  video: string,
  folder: string,
  signal: AbortSignal,
): Promise<string[]> {
  await mkdir(folder, { recursive: true })
  // A "%" of the folder’s own would be read as a number’s place.
  const frames = join(folder.replaceAll('%', '%%'), 'frame-%04d.jpg')
  const filters = ['-vf', 'fps=2,mpdecimate', '-fps_mode', 'vfr', '-q:v', '2']
  let lastLine = ''
  try {
    await run(ffmpeg('-y', ...input(video), ...filters, frames), {
      signal,
      onStderrLine: (line) => {
        lastLine = line.trim() || lastLine
      },
    })
  } catch (error) {
    signal.throwIfAborted()
    if (error instanceof ToolMissing) {
      throw new Error('A video needs ffmpeg, which isn’t on this Mac yet', { cause: error })
    }
    if (!(error instanceof ProcessError)) throw error
    throw new Error(`ffmpeg couldn’t read the video: ${lastLine || error.message}`, {
      cause: error,
    })
  }

  const names = (await readdir(folder)).sort((a, b) => a.localeCompare(b, 'en', { numeric: true }))
  if (names.length <= MOST) return names
  const evenly = Array.from(
    { length: MOST },
    (_, at) => names[Math.floor((at * names.length) / MOST)],
  )
  const used = new Set(evenly)
  const others = names.filter((name) => !used.has(name))
  for (const name of others) await rm(join(folder, name))
  return names.filter((name) => used.has(name))
}

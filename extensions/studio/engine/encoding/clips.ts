import { existsSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { fixed } from '#packages/media'
import { nameOf } from '../library/name-of.ts'
import { hasAudio } from '../reading/probe.ts'
import { studio } from '../state/studio.ts'
import type { LibraryItem, Segment } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'
import type { ExportedClip } from '../types/media.ts'
import { encodeRanges } from './encode-ranges.ts'
import { EVEN_SIDES, encodeVideo, SAME_DATE } from './encode-video.ts'
import { type RangeCut, rangeCuts } from './range-cuts.ts'

/** The folder’s name begins the clips’, and no file’s name may have more than 255 bytes. */
const LONGEST_NAME = 150

/** Where an item’s clips, edits and tools write. Whoever makes the folder removes it. */
export function clipDirFor(item: LibraryItem): string {
  const name = plainName(nameOf(item)).slice(0, LONGEST_NAME)
  return join(studio().dirs.making, `${name}_${item.id}`)
}

/** Each run of anything but ASCII letters, digits, "_", "." and "-" as one "_". */
export function plainName(name: string): string {
  return name.replace(/[^\w.-]+/g, '_')
}

/** Writes each part of a video as an MP4 of its own. */
export async function exportClips(
  file: string,
  folder: string,
  segments: Segment[],
  work: MediaWork = {},
): Promise<ExportedClip[]> {
  await mkdir(folder, { recursive: true })
  const sound = await hasAudio(file, { signal: work.signal })
  const cuts = await rangeCuts(file, segments, work)
  const total = cuts.reduce((sum, { seconds }) => sum + seconds, 0)
  const clips: ExportedClip[] = []
  let done = 0
  for (const [index, { start, end }] of segments.entries()) {
    const { input, picture, sound: heard, seconds } = cuts[index] as RangeCut
    const out = freePlace(folder, `_${timeName(start)}-${timeName(end)}`)
    const audio = ['-map', '0:a:0', '-af', heard, '-c:a', 'aac', '-b:a', '160k']
    const video = ['-map', '0:v:0', '-vf', `${picture},${EVEN_SIDES}`, '-pix_fmt', 'yuv420p']
    const source = [...input, ...video, ...(sound ? audio : []), ...SAME_DATE]
    const before = done
    const progress = (share: number) => work.progress?.((before + share * seconds) / total)
    await encodeVideo(out, { source, seconds }, { ...work, progress })
    clips.push({ file: out, start, end })
    done += seconds
  }
  return clips
}

/** Writes them as one; answers its path. */
export async function joinClips(
  file: string,
  folder: string,
  segments: Segment[],
  work: MediaWork = {},
): Promise<string> {
  await mkdir(folder, { recursive: true })
  const out = freePlace(folder, '_joined')
  await encodeRanges(file, out, segments, {}, work)
  return out
}

/** Two clips may begin and end within the same tenths of a second. */
function freePlace(folder: string, ending: string): string {
  const name = join(folder, basename(folder) + ending)
  let place = `${name}.mp4`
  for (let count = 2; existsSync(place); count++) place = `${name}_${count}.mp4`
  return place
}

/** "003.2s". */
function timeName(seconds: number): string {
  return `${fixed(seconds, 1).padStart(5, '0')}s`
}

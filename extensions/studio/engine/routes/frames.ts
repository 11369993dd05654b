import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { inTurn } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { fixed, pictures } from '#packages/media'
import { Ids } from '#packages/store'
import { makeFilmstrip } from '../encoding/filmstrip.ts'
import { fileOf } from '../library/file-of.ts'
import { gifDelays } from '../reading/gif-delays.ts'
import { lightSource } from '../reading/light-source.ts'
import { frameInfo } from '../reading/probe.ts'
import { atMost, writeFrame } from '../reading/write-frame.ts'
import { madeOnce } from '../state/make-once.ts'
import { studio } from '../state/studio.ts'
import { adjustFilter, cleanAdjust } from '../tools/adjust.ts'
import type { LibraryItem, Segment } from '../types/item.ts'
import { MOST_STRIP_FRAMES } from '../types/numbers.ts'

/*
 * Pictures of single frames, as the window asks for them. All times are seconds.
 */

const USUAL_FRAMES = 60

/** Whoever moves along a video asks for dozens of stills. */
const stillSlots = perEngine(() => {
  const lanes = [inTurn(), inTurn(), inTurn()]
  let turn = 0
  return () => lanes[turn++ % lanes.length] ?? inTurn()
})

/** The path of a strip of frames, of the whole video unless `end` comes after `start`. */
export async function filmstripOf(
  item: LibraryItem,
  frames = USUAL_FRAMES,
  { start, end }: Segment = { start: 0, end: 0 },
): Promise<string> {
  const seconds = await readVideoLength(item)
  const count = Math.min(MOST_STRIP_FRAMES, Math.max(1, Math.round(frames || USUAL_FRAMES)))
  const stretch = { start: Math.max(0, start), end: Math.min(seconds, end) }
  const isPart = stretch.end > stretch.start
  const times = isPart ? [stretch.start, stretch.end].map((time) => `-${fixed(time, 3)}`) : []
  return madeOnce(stripPath(item, `${count}${times.join('')}`), (out) =>
    makeFilmstrip(lightSource(item), seconds, out, count, isPart ? stretch : undefined),
  )
}

/** The path of a small still. */
export async function stillOf(item: LibraryItem, time = 0): Promise<string> {
  const at = fixed(await momentIn(item, time), 2)
  const frame = { at: Number(at), filter: 'scale=-2:320', quality: 5 }
  return madeOnce(stripPath(item, `at-${at}`), (out) =>
    stillSlots()()(() => writeFrame(lightSource(item), out, frame)),
  )
}

/** A frame as a JPEG with these adjustments, which come from outside. Nothing of it is kept. */
export async function adjustedFrame(
  item: LibraryItem,
  adjustments: unknown,
  time = 0,
): Promise<Uint8Array<ArrayBuffer>> {
  const filter = `${atMost(1280)},${adjustFilter(cleanAdjust(adjustments))}`
  const out = join(studio().dirs.previews, `part-${Ids.hex(4)}.jpg`)
  try {
    const frame = { at: await momentIn(item, time), filter, quality: 3 }
    await stillSlots()()(() => writeFrame(fileOf(item), out, frame))
    return new Uint8Array(await readFile(out))
  } finally {
    await rm(out, { force: true })
  }
}

/** A GIF’s frame, or its last one, as a WebP. */
export async function gifFrame(item: LibraryItem, frame = 0): Promise<Uint8Array<ArrayBuffer>> {
  const file = fileOf(item)
  const { length } = await gifDelays(file)
  const page = Math.min(length - 1, Math.max(0, Math.floor(frame)))
  const fit = { width: 640, height: 640 }
  return new Uint8Array(await pictures().bytes(file, { page, fit, format: 'webp', quality: 80 }))
}

/** Short of the end, where there may be no frame. */
async function momentIn(item: LibraryItem, time: number): Promise<number> {
  return Math.min(Math.max(0, (await readVideoLength(item)) - 0.05), Math.max(0, time))
}

/**
 * A video may be looked at before it was read in, or before it was read again after a change, and its
 * pictures are kept.
 */
async function readVideoLength(item: LibraryItem): Promise<number> {
  return (item.probed && item.seconds) || (await frameInfo(fileOf(item))).duration
}

/** In the cache, under a name that changes with the item’s file. */
function stripPath({ id, mtime = 0, bytes = 0 }: LibraryItem, what: string): string {
  const version = `${mtime.toString(36)}_${bytes.toString(36)}`
  return join(studio().dirs.previews, `${id}-strip-${version}-${what}.jpg`)
}

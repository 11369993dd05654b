import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Ids } from '#packages/store'
import { studio } from '../state/studio.ts'
import type { MediaWork } from '../types/job.ts'
import { NoFrame, writeFrame } from './write-frame.ts'

/** A frame’s side, and that of the pictures that fingerprints are made of. */
export const GREY_SIDE = 32

/** A video’s frame, squeezed to 32 × 32 levels of grey, row by row. */
export async function greyFrame(file: string, at: number, work: MediaWork): Promise<Uint8Array> {
  const { temp } = studio().e.store
  const name = `grey-${Ids.hex(4)}`
  // A PGM is its levels of grey behind a short head.
  const out = join(temp.of(name), 'frame.pgm')
  const filter = `scale=${GREY_SIDE}:${GREY_SIDE}:flags=area,format=gray`
  try {
    await writeFrame(file, out, { at, filter }, work)
    return (await readFile(out)).subarray(-(GREY_SIDE ** 2))
  } catch (error) {
    throw error instanceof NoFrame ? new Error('could not decode frame for hashing') : error
  } finally {
    temp.drop(name)
  }
}

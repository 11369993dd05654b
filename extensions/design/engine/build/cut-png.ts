import { join } from 'node:path'
import { onAThread } from '#packages/os'
import { pngHeight } from './png.ts'

/** What a model still reads well, in pixels. */
const TALLEST_PART = 1600

/**
 * A picture in parts no taller than `max` pixels, or whole when it is low enough or can’t be cut. It
 * is cut on a thread of its own, since a tall one unpacks to 70 MB.
 */
export async function cutPng(png: Buffer, max = TALLEST_PART): Promise<Buffer[]> {
  if ((pngHeight(png) ?? 0) <= max) return [png]
  try {
    const script = join(import.meta.dirname, 'cut-png-thread.ts')
    const parts = await onAThread<Uint8Array[]>(script, { png, max })
    return parts.map((part) => Buffer.from(part.buffer, part.byteOffset, part.byteLength))
  } catch {
    // A damaged one shows whoever looks at it as much as it can.
    return [png]
  }
}

import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import { Worker } from 'node:worker_threads'
import type { Pixels } from './types.ts'

/*
 * The photos of iPhones. Their decoder holds its thread for a second or more, and takes a quarter of
 * one to load, so a few threads keep it.
 */

const LONGEST_MS = 120_000

const most = process.env.UV_THREADPOOL_SIZE ? 1 : Math.min(4, (availableParallelism() + 1) >> 1)
const idle: Worker[] = []
const busy = new Set<Worker>()
const waiting: (() => void)[] = []

/** A photo’s pixels, upright already. */
export async function heicPixels(source: string): Promise<Pixels> {
  const file = await readFile(source)
  while (busy.size >= most) await new Promise<void>((free) => waiting.push(free))
  const thread = idle.pop() ?? new Worker(new URL('./heic-thread.ts', import.meta.url))
  busy.add(thread)
  try {
    const pixels = await decoded(thread, file)
    idle.push(thread)
    if (!pixels) throw new Error('this HEIC picture can’t be read')
    return pixels
  } finally {
    busy.delete(thread)
    if (!idle.includes(thread)) void thread.terminate()
    waiting.shift()?.()
  }
}

async function decoded(thread: Worker, file: Uint8Array): Promise<Pixels | undefined> {
  thread.postMessage(file)
  const [pixels] = await once(thread, 'message', { signal: AbortSignal.timeout(LONGEST_MS) })
  return pixels
}

import { access } from 'node:fs/promises'
import { z } from 'zod'
import { HELPER_IDS, messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { recordOf } from '#packages/helpers'
import { changed, code } from '../bound.ts'
import { headIn, type SessionHead } from './heads.ts'
import { linesOf } from './lines.ts'
import type { HelperFile } from './session-files.ts'

/*
 * A person may have thousands of sessions, of many megabytes each. Only the head of each file is
 * read, each line of it once, and what was read outlasts the engine in the cache.
 */

const CACHE_FILE = 'past-sessions.json'

const SEEN = z.object({ id: z.string(), cwd: z.string(), startedAt: z.number() }).partial()
const HEAD = z.object({
  helper: z.enum(HELPER_IDS),
  id: z.string(),
  cwd: z.string().optional(),
  title: z.string(),
  startedAt: z.number(),
})
const STATE = z.object({
  /** How far it was read, always to the end of a line. */
  read: z.number(),
  /** How long it was then. */
  size: z.number().optional(),
  head: HEAD.optional(),
  /** What was told before the head is whole. */
  seen: SEEN.optional(),
})
const CACHE = z.object({ v: z.literal(1), files: z.record(z.string(), z.unknown()) })

type HeadState = z.infer<typeof STATE>

const heads = perEngine((e) => {
  const state = {
    files: cachedHeads(),
    /** The reads under way. */
    reads: new Map<string, Promise<boolean>>(),
    queue: new Map<string, HelperFile>(),
    filling: false,
    closed: false,
  }
  e.onClose(() => {
    state.closed = true
  })
  return state
})

export function headOf({ file }: HelperFile): SessionHead | undefined {
  return heads().files.get(file)?.head
}

/** Reads the heads that aren’t known yet, and returns once that is done. */
export async function readHeads(files: readonly HelperFile[]): Promise<void> {
  let learned = false
  for (const file of files) learned = (await readHead(file)) || learned
  if (learned) await save()
}

/** The same in the background; the window hears of what it finds. */
export function fillLater(files: readonly HelperFile[]): void {
  const { queue, filling } = heads()
  for (const file of files) if (isDue(file)) queue.set(file.file, file)
  if (filling || queue.size === 0) return
  heads().filling = true
  code().e.after(0, 'code: reading the helpers’ own sessions', fill)
}

async function fill() {
  const state = heads()
  let learned = false
  try {
    // Files that are queued meanwhile come last in the same walk.
    for (const [path, file] of state.queue) {
      state.queue.delete(path)
      if (state.closed) return
      learned = (await readHead(file)) || learned
    }
  } finally {
    state.filling = false
  }
  if (!learned) return
  await save()
  if (!state.closed) changed()
}

/** A file without a head is read on once it has grown. */
function isDue({ file, size }: HelperFile): boolean {
  const state = heads().files.get(file)
  return !state?.head && state?.size !== size
}

/** Whether it found the head now. Those who ask at once share one read. */
async function readHead(file: HelperFile): Promise<boolean> {
  const { reads } = heads()
  const underWay = reads.get(file.file)
  if (underWay || !isDue(file)) return underWay ?? false
  const read = readOn(file).finally(() => reads.delete(file.file))
  reads.set(file.file, read)
  return read
}

async function readOn(file: HelperFile): Promise<boolean> {
  const { files } = heads()
  const { read, seen = {} } = files.get(file.file) ?? { read: 0 }
  const state: HeadState = { read, seen, size: file.size }
  files.set(file.file, state)
  try {
    for await (const { text, next } of linesOf(file.file, read)) {
      if (next === undefined) break
      state.read = next
      const line = recordOf(text)
      state.head = line && headIn(line, file, seen)
      if (!state.head) continue
      state.seen = undefined
      return true
    }
  } catch {
    // It is gone, or nobody may read it: the others can be listed all the same.
  }
  return false
}

function cachedHeads(): Map<string, HeadState> {
  const cache = CACHE.safeParse(code().cache.readJson(CACHE_FILE)).data
  return new Map(
    Object.entries(cache?.files ?? {}).flatMap(([file, kept]) => {
      const state = STATE.safeParse(kept).data
      return state ? [[file, state]] : []
    }),
  )
}

/** Without the files that are gone. */
async function save() {
  const state = heads()
  const entries = await Promise.all(
    [...state.files].map(async (entry) => ((await isThere(entry[0])) ? [entry] : [])),
  )
  if (state.closed) return
  try {
    code().cache.writeJson(CACHE_FILE, { v: 1, files: Object.fromEntries(entries.flat()) })
  } catch (error) {
    code().e.log(
      'code: the list of the helpers’ own sessions couldn’t be kept in the cache',
      messageOf(error),
    )
  }
}

async function isThere(path: string): Promise<boolean> {
  try {
    await access(path)
    return true
  } catch {
    return false
  }
}

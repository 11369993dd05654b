import { stat, statfs } from 'node:fs/promises'

/** Bytes that are left free. */
const LEAST = 1_000_000_000
/** Bytes that the fastest disk takes in a millisecond. */
const FASTEST = 10_000_000
const OFTEN_MS = 50
const SELDOM_MS = 10_000
/** Bytes that an empty file counts for, on a disk that holds only so many files. */
const EMPTY_FILE = 4096

/**
 * Calls `full` once there is hardly any room left on a disk with one of these folders: less than a
 * gigabyte, or than half of what there was at first, so that whoever has little can go on. Answers
 * its end.
 *
 * It goes by the disks alone. To count what lies in the folders takes long, and leaves out deleted
 * files that are still open, and what a program has the engine write.
 */
export function watchDisks(folders: string[], full: () => void): () => void {
  let timer: NodeJS.Timeout | undefined
  let ended = false

  async function watch() {
    const disks = await oneOnEachDisk(folders)
    const first = await Promise.all(disks.map(roomIn))
    const least = first.map((room) => Math.min(LEAST, room / 2))

    async function look() {
      const rooms = await Promise.all(disks.map(roomIn))
      if (ended) return
      const spare = Math.min(...rooms.map((room, at) => room - (least[at] ?? 0)))
      if (spare < 0) return full()
      // It is there again before the room could be gone.
      const pause = Math.min(Math.max(spare / FASTEST, OFTEN_MS), SELDOM_MS)
      timer = setTimeout(() => void look(), pause).unref()
    }
    await look()
  }
  void watch()

  return () => {
    ended = true
    clearTimeout(timer)
  }
}

async function oneOnEachDisk(folders: string[]): Promise<string[]> {
  const disks = await Promise.all(
    folders.map((folder) =>
      stat(folder).then(
        ({ dev }) => dev,
        () => undefined,
      ),
    ),
  )
  return [...new Map(folders.map((folder, at) => [disks[at], folder])).values()]
}

/** In bytes; endless where it can’t be told. */
async function roomIn(folder: string): Promise<number> {
  try {
    const { bavail, bsize, files, ffree } = await statfs(folder)
    return Math.min(bavail * bsize, files > 0 ? ffree * EMPTY_FILE : Infinity)
  } catch {
    return Infinity
  }
}

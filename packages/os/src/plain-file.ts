import { constants } from 'node:fs'
import { open } from 'node:fs/promises'

/** In bytes. */
const MOST = 1_000_000_000

/**
 * Reads a file that somebody else put there. Throws for what is no plain file, nor a link to one: a
 * pipe or a device may never end, and says that its size is 0.
 */
export async function* readPlainFile(path: string, most = MOST): AsyncGenerator<Buffer> {
  // Else a pipe that nobody writes to holds up its very opening. Windows has no such flag.
  const file = await open(path, constants.O_RDONLY | (constants.O_NONBLOCK ?? 0))
  try {
    const stats = await file.stat()
    if (!stats.isFile()) throw new Error(`${path} is no plain file`)
    if (stats.size > most) throw new Error(`${path} is too large`)
    yield* file.createReadStream({ autoClose: false })
  } finally {
    await file.close()
  }
}

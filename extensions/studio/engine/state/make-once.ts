import { statSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { dirname, extname, join } from 'node:path'
import { perEngine } from '#packages/engine'
import { Ids } from '#packages/store'

/** What is being made, by the path that it gets. */
const making = perEngine(() => new Map<string, Promise<string>>())

/**
 * The path of a file in the cache, made when it isn’t there: one making for all who ask at once. What
 * `make` writes gets its name only when it is whole. One from before `since`, in milliseconds, is made
 * again.
 */
export async function madeOnce(
  path: string,
  make: (out: string) => Promise<unknown>,
  since = Number.NEGATIVE_INFINITY,
): Promise<string> {
  const existing = statSync(path, { throwIfNoEntry: false })
  if (existing && existing.mtimeMs >= since) return path
  const underWay = making()
  const others = underWay.get(path)
  if (others) return others
  const work = writeWhole(path, make).finally(() => underWay.delete(path))
  underWay.set(path, work)
  return work
}

/**
 * Has a file written beside its place, under a name of its own that ends as the file does, and renamed
 * once it is whole. A start clears what a crash left: all that begins with "part-".
 */
export async function writeWhole(
  path: string,
  write: (out: string) => Promise<unknown>,
): Promise<string> {
  const out = join(dirname(path), `part-${Ids.hex(4)}${extname(path)}`)
  try {
    await write(out)
    await rename(out, path)
    return path
  } finally {
    await rm(out, { force: true })
  }
}

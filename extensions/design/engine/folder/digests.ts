import { createHash } from 'node:crypto'
import { readFileSync, statSync } from 'node:fs'
import { Clock } from '#packages/store'

const MOST = 20_000

/** File times move in steps: a file changed just now may change again and keep its time. */
const SETTLED_MS = 2_000

/** The SHA-1 of a file’s bytes in lower-case hex. Throws when it can’t be read. */
export const digestOf = oncePerFile((file) =>
  createHash('sha1').update(readFileSync(file)).digest('hex'),
)

/**
 * What `read` tells of a file’s bytes, asked again only when the file’s size or times change. A view
 * asks for each screen’s sources again, and a version for each linked model. The oldest answers go
 * first.
 */
export function oncePerFile<More extends unknown[]>(
  read: (file: string, ...more: More) => string,
): (file: string, ...more: More) => string {
  const digests = new Map<string, { stamp: string; digest: string }>()

  return (file, ...more) => {
    const stat = statSync(file)
    // A device never ends.
    if (!stat.isFile()) throw new Error(`${file} is no plain file`)
    const { dev, ino, size, mtimeMs, ctimeMs } = stat
    const stamp = [dev, ino, size, mtimeMs, ctimeMs].join(' ')
    const last = digests.get(file)
    if (last?.stamp === stamp) return last.digest

    const digest = read(file, ...more)
    digests.delete(file)
    if (Clock.now() - Math.max(mtimeMs, ctimeMs) > SETTLED_MS) {
      digests.set(file, { stamp, digest })
      const [oldest] = digests.keys()
      if (digests.size > MOST && oldest !== undefined) digests.delete(oldest)
    }
    return digest
  }
}

import { createHash } from 'node:crypto'
import { readFileSync, statSync } from 'node:fs'
import { Clock } from '#packages/store'

/**
 * What files held when they were last read. A view asks for each screen’s sources again, so a file
 * is read once for as long as its size and times stay. The oldest go first.
 */
const known = new Map<string, { stamp: string; digest: string }>()
const MOST = 20_000

/** File times move in steps: a file changed just now may change again and keep its time. */
const SETTLED_MS = 2_000

/** The SHA-1 of a file’s bytes in lower-case hex. Throws when it can’t be read. */
export function digestOf(file: string): string {
  const { dev, ino, size, mtimeMs, ctimeMs } = statSync(file)
  const stamp = [dev, ino, size, mtimeMs, ctimeMs].join(' ')
  const last = known.get(file)
  if (last?.stamp === stamp) return last.digest

  const digest = createHash('sha1').update(readFileSync(file)).digest('hex')
  known.delete(file)
  if (Clock.now() - Math.max(mtimeMs, ctimeMs) > SETTLED_MS) {
    known.set(file, { stamp, digest })
    const [oldest] = known.keys()
    if (known.size > MOST && oldest !== undefined) known.delete(oldest)
  }
  return digest
}

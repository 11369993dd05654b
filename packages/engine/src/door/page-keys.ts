import { randomBytes } from 'node:crypto'
import type { PageKey } from '../types/door.ts'

export type PageKeys = ReturnType<typeof pageKeys>

/**
 * The keys that pages carry in their addresses when scripts of others run in them: such a script
 * reads its page’s address, so the door’s token can’t stand there. A key lasts as long as the door.
 */
export function pageKeys() {
  const prefixesOf = new Map<string, readonly string[]>()
  const keyOf = new Map<string, string>()

  const pageKey: PageKey = (prefixes) => {
    const those = JSON.stringify(prefixes)
    const earlierKey = keyOf.get(those)
    if (earlierKey) return earlierKey
    const key = randomBytes(18).toString('base64url')
    keyOf.set(those, key)
    prefixesOf.set(key, [...prefixes])
    return key
  }

  return {
    pageKey,
    opens(key: string | undefined, path: string): boolean {
      return prefixesOf.get(key ?? '')?.some((prefix) => path.startsWith(prefix)) ?? false
    },
  }
}

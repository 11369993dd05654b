import { createHash } from 'node:crypto'
import type { GateLook } from '../types.ts'

/**
 * Names what the person is shown of an automation, which is what their yes covers: its working files
 * and its values. Screens send it back with an approval.
 */
export function shownHash({ hash, rec }: Pick<GateLook, 'hash' | 'rec'>): string {
  const values = Object.entries(rec.values).sort(([one], [other]) => (one < other ? -1 : 1))
  return createHash('sha256')
    .update(`${hash}\0${JSON.stringify(values)}`)
    .digest('hex')
}

import { createHash } from 'node:crypto'

/** The hue, in degrees, that is drawn where there is no picture: one for each key. */
export function lookOf(key: string): number {
  return createHash('sha1').update(key).digest().readUInt16BE() % 360
}

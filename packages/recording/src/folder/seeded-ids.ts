import { createHash } from 'node:crypto'
import type { IdSource } from '#packages/store/light.ts'

/**
 * The same bytes in the same order for the same seed. Each count of bytes has a stream of its own: one
 * more UUID doesn’t change the numbers drawn by chance.
 */
export function seededIds(seed: string): IdSource {
  const streams = new Map<number, Iterator<number, never>>()
  return {
    bytes(count) {
      const stream = streams.get(count) ?? bytesOf(`${seed}\0${count}`)
      streams.set(count, stream)
      return Uint8Array.from({ length: count }, () => stream.next().value)
    },
  }
}

function* bytesOf(seed: string): Generator<number, never> {
  for (let pool = 0; ; pool++) yield* createHash('sha256').update(`${seed}\0${pool}`).digest()
}

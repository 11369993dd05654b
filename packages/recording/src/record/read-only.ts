import { notBuilt } from '../not-built.ts'
import type { Mask } from '../types/index.ts'

/** The person’s own accounts are only read while a day is recorded. */
export class ReadOnly extends Error {
  override name = 'ReadOnly'

  constructor(why: string) {
    super(`Not recorded: ${why} (packages/recording/README.md)`)
  }
}

/** Services whose answers are cut down to what the mask lets in. */
export type Shape = 'telegram' | 'figma'

/** Why a request isn’t passed on; undefined when it is. `url` is the real address. */
export function refusedRead(
  shape: Shape,
  method: string,
  url: string | URL,
  mask: Mask | undefined,
): string | undefined {
  return notBuilt('refusedRead', shape, method, url, mask)
}

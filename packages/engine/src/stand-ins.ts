import type { Spaces } from './types/connect.ts'

/*
 * What the engine object is made of and that isn’t built yet, with its final types. Each goes as
 * soon as the real one is there.
 */

type NotHereYet<Service> = Service

/** There are no spaces. */
export const spaces: NotHereYet<Spaces> = {
  offers: { declare: () => {} },
  names: () => [],
  matching: () => [],
  card: async () => undefined,
  lines: () => [],
  look: () => [],
  unlocked: () => [],
  unlock: async () => false,
  lock: () => false,
}

import { offersRegistry, type Spaces } from '#packages/spaces'

/*
 * What the engine object is made of and that isn’t built yet, with its final types. Each goes as
 * soon as the real one is there.
 */

type NotHereYet<Service> = Service

/** There are no spaces. */
export function spaces(): NotHereYet<Spaces> {
  return {
    offers: offersRegistry(),
    wordOf: (kind) => kind,
    names: () => [],
    sources: { get: () => undefined, list: () => [] },
    kept: () => undefined,
    matching: () => [],
    card: async () => undefined,
    lines: () => [],
    look: () => [],
    unlocked: () => [],
    unlock: async () => false,
    lock: () => false,
  }
}

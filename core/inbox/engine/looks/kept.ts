import { perEngine } from '#packages/engine'
import type { InboxItem } from '../types.ts'

type Hearer = (rows: InboxItem[]) => unknown

const hearers = perEngine(() => new Set<Hearer>())

/** Hears after each look of every item that it kept, the person’s own among them. */
export function onKept(hearer: Hearer) {
  hearers().add(hearer)
}

const afterLooks = perEngine(() => new Set<() => unknown>())

/** Hears after each look, also of one that kept nothing. */
export function onLooked(hearer: () => unknown) {
  afterLooks().add(hearer)
}

export function lookedHearers(): (() => unknown)[] {
  return [...afterLooks()]
}

/** Told by the look, which logs what a hearer throws. */
export function keptHearers(): Hearer[] {
  return [...hearers()]
}

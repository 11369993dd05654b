import type { Engine } from '#packages/engine'
import { notHereYet } from '../not-here-yet.ts'
import type { KeyedProviders } from '../types.ts'

/** The providers that the first run connects with a key. */
export function keyedProviders(_e: Engine): KeyedProviders {
  const later = () => notHereYet('keyedProviders')
  return { state: later, key: later, settled: later, reset: later }
}

import type { Signals } from '#packages/engine'
import { useRead } from './read.ts'

/** What works, waits and failed, by app; undefined until it was read. */
export function useSignals(): Signals | undefined {
  return useRead<Signals>('/signals', ({ kind }) => kind === 'signals').view
}

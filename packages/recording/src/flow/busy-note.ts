import type { Programs } from '#packages/engine'
import type { FetchLike } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'

export interface BusyNote {
  fetch(fetch: FetchLike): FetchLike
  programs(programs: Programs): Programs
  stop(): void
}

/** Tells in a file how many exchanges with the world go on, and when the last one ended. */
export function busyNote(file: string | undefined): BusyNote {
  return notBuilt('busyNote', file)
}

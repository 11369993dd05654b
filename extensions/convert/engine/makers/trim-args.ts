import { notBuilt } from '../state/not-built.ts'

/** Seconds; 0 is none. */
export interface Trim {
  start?: number
  end?: number
}

/** ffmpeg’s arguments before and after the input, and the seconds that come out. Throws 400. */
export function trimArgs(
  trim: Trim,
  seconds?: number,
): { before: string[]; after: string[]; length?: number } {
  return notBuilt('trimArgs', trim, seconds)
}

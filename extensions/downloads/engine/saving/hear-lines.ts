import { notBuilt } from '../state/not-built.ts'

/** A "[p] " line: how far one format of one video is. */
export interface ProgressLine {
  got?: number
  total?: number
  speed?: number
  format: string
  /** Of a playlist. */
  index?: number
  count?: number
}

/** A "[f] " line: a finished file in its place. */
export interface FileLine {
  path: string
  title: string
  seconds?: number
}

export function progressLine(line: string): ProgressLine | undefined {
  return notBuilt('progressLine', line)
}

/** Only for a path in the folder whose name begins with the base: a title may hold lines of its own. */
export function fileLine(
  line: string,
  { dir, base }: { dir: string; base: string },
): FileLine | undefined {
  return notBuilt('fileLine', line, dir, base)
}

import { notBuilt } from '../state/not-built.ts'

export interface CompressPlan {
  /** Kilobits a second, of the picture. */
  rate: number
  /** The shorter side, in pixels. */
  side: number
}

/** How a video gets under so many million bytes; undefined when it is too long. */
export function compressPlan(
  seconds: number,
  width: number,
  height: number,
  megabytes: number,
): CompressPlan | undefined {
  return notBuilt('compressPlan', seconds, width, height, megabytes)
}

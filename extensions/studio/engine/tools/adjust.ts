import { notBuilt } from '../state/not-built.ts'
import type { Adjustments } from '../types/tool.ts'

/** Complete adjustments from whatever came from outside. */
export function cleanAdjust(raw: unknown): Adjustments {
  return notBuilt('cleanAdjust', raw)
}

/** As a chain of ffmpeg’s filters; "null", which changes nothing, when there are none. */
export function adjustFilter(adjustments: Adjustments): string {
  return notBuilt('adjustFilter', adjustments)
}

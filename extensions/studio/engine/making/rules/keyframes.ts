import { notBuilt } from '../../state/not-built.ts'
import type { KeyframeClock } from '../types/grid.ts'

/** The frames that photos are pinned to, spread evenly over so many seconds. */
export function keyframeFrames(clock: KeyframeClock, seconds: number, count: number): number[] {
  return notBuilt('keyframes', clock, seconds, count)
}

import type { KeyframeClock } from '../types/grid.ts'

/** The frames that photos are pinned to, spread evenly over so many seconds. */
export function keyframeFrames(clock: KeyframeClock, seconds: number, count: number): number[] {
  const { fps = 24, frameStep = 1, maxFrame = Infinity } = clock
  const frames = Math.round(fps * seconds)
  const end = Math.max(0, Math.min(frames - 1, maxFrame))
  const lastStep = Math.floor(end / frameStep)
  // Each is a multiple of the step: services refuse the others.
  return Array.from({ length: count }, (_, at) => {
    const frame = (lastStep * frameStep * at) / Math.max(1, count - 1)
    return Math.round(frame / frameStep) * frameStep
  })
}

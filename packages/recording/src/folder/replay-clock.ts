import type { ClockSource } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'

/** Goes on from a recording’s start, and jumps over the waits in it. Whole milliseconds alone. */
export class ReplayClock implements ClockSource {
  constructor(start: number) {
    notBuilt('ReplayClock', start)
  }

  now(): number {
    return notBuilt('ReplayClock.now')
  }

  /** Never back. */
  jump(ms: number): void {
    notBuilt('ReplayClock.jump', ms)
  }

  /** Since the recording’s start. */
  since(): number {
    return notBuilt('ReplayClock.since')
  }
}

/** Milliseconds since it was made, on the machine’s clock. */
export function stopwatch(): () => number {
  return notBuilt('stopwatch')
}

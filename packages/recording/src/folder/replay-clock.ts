import { Clock, type ClockSource } from '#packages/store/light.ts'

/** Goes on from a recording’s start, and jumps over the waits in it. Whole milliseconds alone. */
export class ReplayClock implements ClockSource {
  readonly #start: number
  readonly #elapsed = stopwatch()
  #jumped = 0

  constructor(start: number) {
    this.#start = Math.round(start)
  }

  now(): number {
    return this.#start + this.since()
  }

  /** Never back. */
  jump(ms: number): void {
    if (ms > 0) this.#jumped += Math.round(ms)
  }

  /** Since the recording’s start. */
  since(): number {
    return this.#jumped + this.#elapsed()
  }
}

/** Milliseconds since it was made, on the machine’s clock. */
export function stopwatch(): () => number {
  const start = Clock.wall()
  return () => Clock.wall() - start
}

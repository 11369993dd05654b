import { ReplayClock } from '../folder/replay-clock.ts'
import type { RecordedCall } from '../types/index.ts'
import { abortable } from './abortable.ts'
import { APART_MS, recordedOrder } from './recorded-order.ts'

export interface PaceOptions {
  calls: RecordedCall[]
  /** Where the clock starts, in milliseconds since the epoch. */
  start: number
  /** By which recorded waits are multiplied. */
  factor: number
  /** Waits pass in real time. */
  wait: boolean
}

/** A recorded call as it is played. */
export interface Playing {
  /** Comes back when what came of it next is due; rejects with the signal’s reason. */
  next(signal?: AbortSignal): Promise<void>
  /** Nothing more comes of it. */
  end(): void
}

/** The time of a replay: how long recorded calls take, and which of two comes first. */
export function pace({ calls, start, factor, wait }: PaceOptions) {
  const clock = new ReplayClock(start)
  const order = recordedOrder(calls)
  /** What the clock is behind the recording’s. */
  let skippedMs = 0

  /** Waits that pass side by side don’t add up. */
  function jumpTo(since: number) {
    if (!wait) clock.jump(since - clock.since())
  }

  /** When the call begins here, on the replay’s clock. */
  function beginningOf(call: RecordedCall): number {
    const at = call.at * factor - skippedMs
    const pauseMs = at - clock.since()
    // A long pause was the person’s, and isn’t played. In a replay they may also take their time.
    if (pauseMs >= APART_MS || (pauseMs < 0 && order.isIdle())) {
      skippedMs += pauseMs
      return clock.since()
    }
    jumpTo(at)
    return at
  }

  /** `inTurn` calls back when it’s the call’s turn. */
  function playing(
    call: RecordedCall,
    began: number,
    inTurn: (go: () => void) => void,
    end: () => void,
  ): Playing {
    const steps = stepsOf(call)
    return {
      async next(signal) {
        const due = began + (steps.shift() ?? call.took) * factor
        try {
          if (wait) await realWait(due - clock.since(), signal)
          await abortable((done) => {
            inTurn(() => {
              jumpTo(due)
              done()
            })
          }, signal)
        } catch (error) {
          end()
          throw error
        }
      },
      end,
    }
  }

  return {
    clock,

    /** A read isn’t bound to its recorded time: it may be asked earlier than it was, and more often. */
    begin(call: RecordedCall, isRead = false): Playing {
      const began = isRead ? clock.since() : beginningOf(call)
      const running = order.begin(call, stepsOf(call))
      return playing(call, began, running.next, running.end)
    },

    /** Answers once more what was answered before. */
    again: (call: RecordedCall): Playing => playing(call, clock.since(), setImmediate, () => {}),

    /** Keeps the clock to what a program prints by itself. Answers what tells of its next line. */
    follow(call: RecordedCall, lines: number[]): () => void {
      const began = beginningOf(call)
      const running = order.begin(call, lines)
      const steps = [...lines]
      return () => {
        jumpTo(began + (steps.shift() ?? 0) * factor)
        running.passed()
      }
    },

    /** The engine’s own wait between tries. */
    async sleep(ms: number): Promise<void> {
      if (wait) return realWait(ms)
      const due = clock.since() + ms
      await abortable(setImmediate)
      jumpTo(due)
    },

    /** A recorded wait before something that nobody asked for. */
    async pause(ms: number): Promise<void> {
      if (wait) await realWait(ms * factor)
    },

    skip: order.skip,
    stop: order.stop,
  }
}

export type Pace = ReturnType<typeof pace>

/** When something came of the call, in milliseconds since it began. Its end is the last. */
function stepsOf({ answer, took }: RecordedCall): number[] {
  if (!('chunks' in answer) || !answer.chunks) return [took]
  const head = 'head' in answer ? [answer.head ?? 0] : []
  return [...head, ...answer.chunks.map(([at]) => at), took]
}

function realWait(ms: number, signal?: AbortSignal): Promise<void> {
  return abortable((done) => {
    const timer = setTimeout(done, ms)
    return () => clearTimeout(timer)
  }, signal)
}

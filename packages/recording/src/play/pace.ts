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

  /** Waits that pass side by side don’t add up. */
  function jumpTo(since: number) {
    if (!wait) clock.jump(since - clock.since())
  }

  /** `inTurn` calls back when it’s the call’s turn. */
  function playing(call: RecordedCall, inTurn: (go: () => void) => void, end: () => void): Playing {
    const steps = stepsOf(call)
    const began = clock.since()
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
      const running = order.begin(call, stepsOf(call))
      const at = call.at * factor
      // A longer pause was the person’s, and isn’t played.
      if (!isRead && at - clock.since() < APART_MS) jumpTo(at)
      return playing(call, running.next, running.end)
    },

    /** Answers once more what was answered before. */
    again: (call: RecordedCall): Playing => playing(call, setImmediate, () => {}),

    /** Keeps the clock to what a program prints by itself. Answers what tells of its next line. */
    follow(call: RecordedCall, lines: number[]): () => void {
      const running = order.begin(call, lines)
      const began = clock.since()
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

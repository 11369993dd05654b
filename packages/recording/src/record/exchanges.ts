import { present } from '#packages/contracts'
import { keyOf } from '../normal/key-of.ts'
import type { CallSeam, NormaliseOptions, Poll, RecordedCall } from '../types/index.ts'

/** What lies between two turns of the loop at least, as it is kept. */
export const TURN_MS = 0.1

type CallOn<Seam extends CallSeam> = Extract<RecordedCall, { seam: Seam }>

/** What is known at an exchange’s end; it took as long as it went on, unless that is given. */
type Ending<Seam extends CallSeam> = Pick<CallOn<Seam>, 'answer'> & Partial<CallOn<Seam>>

export interface Exchange<Seam extends CallSeam> {
  /** Milliseconds since it began. */
  ms(): number
  /**
   * `ending` is asked only while the recording goes on: afterwards nothing may be written. When it
   * throws, as on a full disk, the exchange is lost, and whoever asked has their answer all the same.
   */
  keep(ending: () => Ending<Seam>): void
  /** At the recording’s end, if it still goes on then; it is lost when that answers nothing. */
  whenCutOff(ending: () => Ending<Seam> | undefined): void
  /** Whether the recording ended before it did. */
  isLost(): boolean
}

/** What is known of an exchange as it begins. */
type Beginning<Seam extends CallSeam> = Pick<CallOn<Seam>, 'who' | 'request'> & {
  /** When it began, if not now. */
  at?: number
  poll?: Poll
  /** Tells of it while it goes on. */
  line?: string
}

interface Open {
  line: string
  cutOff?(): void
  /** How long it took, when it ended and couldn’t be kept. */
  took?: number
  /** As a replay hears of it when the recording ends first. */
  lost(): RecordedCall
}

/** No answer came of it, and a replay gives none: it is stopped there too. */
const STOPPED = {
  fetch: { error: { name: 'AbortError', message: 'This operation was aborted' } },
  exec: { code: 1 },
  spawn: { code: 1, chunks: [], stopped: 0 },
}

/** What every seam of a recording works with. */
export interface Recording {
  /** The flow’s folder. */
  dir: string
  options: NormaliseOptions
  exchanges: Exchanges
}

export type Exchanges = ReturnType<typeof exchanges>

/** Numbers exchanges as they begin, and keeps them as they end. `wallMs` is the recording’s stopwatch. */
export function exchanges(wallMs: () => number) {
  const ms = oneAfterAnother(wallMs)
  const calls: RecordedCall[] = []
  /** By key, how many began. */
  const turns = new Map<string, number>()
  const open = new Map<number, Open>()
  let next = 0
  let isOver = false

  return {
    ms,
    calls,

    begin<Seam extends CallSeam>(
      seam: Seam,
      { who, request, at = ms(), poll, line }: Beginning<Seam>,
    ): Exchange<Seam> {
      const n = next++
      const key = keyOf(request)
      const turn = (turns.get(key) ?? 0) + 1
      turns.set(key, turn)
      if (line !== undefined && seam in STOPPED) {
        const answer = STOPPED[seam as keyof typeof STOPPED]
        const call = { n, seam, who, account: null, request, key, turn, at }
        const own: Open = {
          line,
          lost: () => ({ ...call, took: own.took ?? ms() - at, answer }) as RecordedCall,
        }
        open.set(n, own)
      }

      const keep = (ending: () => Ending<Seam> | undefined) => {
        const took = toThousandth(ms() - at)
        let end: Ending<Seam> | undefined
        try {
          end = isOver ? undefined : ending()
        } catch (error) {
          console.error(`flow: an exchange with ${who} couldn’t be kept:`, error)
          const own = open.get(n)
          if (own) Object.assign(own, { took, cutOff: undefined })
          return
        }
        open.delete(n)
        if (!end) return
        const call = { n, seam, who, account: null, request, key, turn, at, took, poll, ...end }
        calls.push(present(call) as RecordedCall)
      }
      return {
        ms: () => toThousandth(ms() - at),
        keep,
        whenCutOff(ending) {
          const own = open.get(n)
          if (own) own.cutOff = () => keep(ending)
        },
        isLost: () => isOver,
      }
    },

    /** What goes on, a line each. */
    unfinished: () => [...open.values()].map(({ line }) => line),

    /** What goes on is cut off. Answers what is lost, since it would end later. */
    end(): RecordedCall[] {
      for (const { cutOff } of [...open.values()]) cutOff?.()
      isOver = true
      return [...open.values()].map(({ lost }) => lost())
    },
  }
}

/**
 * The same time, but no two are the same and none is before the last: of two answers a replay must know
 * the first. In one turn of the loop they are a thousandth apart, from turn to turn more.
 */
function oneAfterAnother(wallMs: () => number): () => number {
  let last = -1
  let isSameTurn = false
  return () => {
    const next = toThousandth(last + (isSameTurn ? 0.001 : TURN_MS))
    last = isSameTurn ? next : Math.max(wallMs(), next)
    if (!isSameTurn) {
      isSameTurn = true
      setImmediate(() => {
        isSameTurn = false
      })
    }
    return last
  }
}

/** Without what is lost when fractions are added up. */
function toThousandth(ms: number): number {
  return Math.round(ms * 1000) / 1000
}

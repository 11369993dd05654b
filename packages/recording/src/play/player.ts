import type { Run } from '#packages/contracts'
import type { Programs } from '#packages/engine'
import type { FetchLike } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'
import type { FlowBench, FlowHead, FlowSeams, RecordedCall } from '../types/index.ts'
import type { RecordingMiss } from './recording-miss.ts'

export interface PlayerOptions {
  dir: string
  home: string
  /** This run’s own keys, which stand as "<key>" in the recording. Read at each use. */
  secrets?: readonly string[]
  /** What `homeRuns` of the folder answered. */
  runs?: Run[]
  /** The seal isn’t checked. */
  unsealed?: boolean
  /** By which recorded waits are multiplied; 1 unless given. */
  factor?: number
  /** Waits pass in real time. */
  play?: 'wait'
}

export interface PlayEnd {
  misses: RecordingMiss[]
  unplayed: RecordedCall[]
  /** Reads answered more often than recorded. */
  again: number
}

/** Answers all that the engine asks of the world from a recording. */
export class Player {
  /** Throws when the folder doesn’t match its seal. */
  constructor(options: PlayerOptions) {
    notBuilt('Player', options)
  }

  get head(): FlowHead {
    return notBuilt('Player.head')
  }

  start(seams: Partial<FlowSeams>): this {
    return notBuilt('Player.start', seams)
  }

  get fetch(): FetchLike {
    return notBuilt('Player.fetch')
  }

  get programs(): Programs {
    return notBuilt('Player.programs')
  }

  get bench(): FlowBench {
    return notBuilt('Player.bench')
  }

  /** The engine’s own waits. */
  get sleep(): (ms: number) => Promise<void> {
    return notBuilt('Player.sleep')
  }

  get misses(): RecordingMiss[] {
    return notBuilt('Player.misses')
  }

  /** Puts the seams back; then throws the first miss, unless `quiet`. */
  stop(options: { quiet?: boolean } = {}): PlayEnd {
    return notBuilt('Player.stop', options)
  }
}

import type { Programs } from '#packages/engine'
import type { FetchLike } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'
import type {
  AskingPrograms,
  FlowHead,
  FlowSeams,
  Mask,
  PlayedWorld,
  RecordedCall,
} from '../types/index.ts'

export interface RecorderOptions {
  dir: string
  flow: string
  home: string
  /** Read at each use, as in `NormaliseOptions`. */
  secrets?: readonly string[]
  /** The flow’s own file, below `root`. */
  flowFile?: string
  mask?: Mask
  fence?(programs: Programs): AskingPrograms
  world?: PlayedWorld
  /** A hand-written world may stand for the real one. */
  plays?: boolean
  version?: string
  /** The app’s own unless given. */
  root?: string
}

/** Keeps what the engine exchanges with the world. It swaps nothing until `start`. */
export class Recorder {
  constructor(options: RecorderOptions) {
    notBuilt('Recorder', options)
  }

  /** Throws `RecordRefused` when the world isn’t the real one, and touches nothing then. */
  start(seams: Partial<FlowSeams>): this {
    return notBuilt('Recorder.start', seams)
  }

  get fetch(): FetchLike {
    return notBuilt('Recorder.fetch')
  }

  get programs(): Programs {
    return notBuilt('Recorder.programs')
  }

  /** The fenced programs beneath the mask, which nobody records. */
  get world(): Programs {
    return notBuilt('Recorder.world')
  }

  /** What goes on, a line each. */
  get unfinished(): string[] {
    return notBuilt('Recorder.unfinished')
  }

  /** In the order in which they ended. */
  get calls(): RecordedCall[] {
    return notBuilt('Recorder.calls')
  }

  /** Puts the seams back, then writes and seals the folder, all at once. */
  stop(): FlowHead {
    return notBuilt('Recorder.stop')
  }
}

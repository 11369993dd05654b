import type { Programs } from '#packages/engine'
import type { FetchLike } from '#packages/store/light.ts'
import { takeFolder } from '../folder/take-folder.ts'
import type { FlowHead, FlowSeams, RecordedCall } from '../types/index.ts'
import { RecordRefused } from './record-refused.ts'
import { type RecorderOptions, type RunningRecording, startRecording } from './start-recording.ts'
import { whyNotReal } from './why-not-real.ts'

/** Keeps what the engine exchanges with the world. It swaps nothing until `start`. */
export class Recorder {
  readonly #options: RecorderOptions
  #recording: RunningRecording | undefined
  #isOn = false

  constructor(options: RecorderOptions) {
    this.#options = options
  }

  /** Throws `RecordRefused` when the world isn’t the real one, and touches nothing then. */
  start(seams: Partial<FlowSeams>): this {
    if (this.#isOn) throw new Error('The recorder is on already')
    const { dir, plays, world } = this.#options
    const reasons = plays ? [] : whyNotReal(world)
    if (reasons.length > 0) throw new RecordRefused(reasons)
    const leaveFolder = takeFolder(dir)
    try {
      this.#recording = startRecording(this.#options, seams, leaveFolder)
    } catch (error) {
      leaveFolder()
      throw error
    }
    this.#isOn = true
    return this
  }

  get fetch(): FetchLike {
    return this.#started.fetch
  }

  get programs(): Programs {
    return this.#started.programs
  }

  /** The fenced programs beneath the mask, which nobody records. */
  get world(): Programs {
    return this.#started.world
  }

  /** What goes on, a line each. */
  get unfinished(): string[] {
    return this.#started.exchanges.unfinished()
  }

  /** The calls so far, in the order in which they ended. */
  get kept(): RecordedCall[] {
    return this.#started.exchanges.calls
  }

  /** Puts the seams back, then writes and seals the folder, all at once. */
  stop(): FlowHead {
    if (!this.#isOn) throw new Error('The recorder isn’t on')
    this.#isOn = false
    return this.#started.stop()
  }

  get #started(): RunningRecording {
    if (!this.#recording) throw new Error('The recorder isn’t on')
    return this.#recording
  }
}

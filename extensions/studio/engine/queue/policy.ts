import { notBuilt } from '../state/not-built.ts'
import type {
  Pace,
  PowerReading,
  ProcessingPolicy,
  ProcessingSettings,
  VideoEncoder,
} from '../types/processing.ts'

/** How much background work may be done now. */
export function policy(): ProcessingPolicy {
  return notBuilt('policy')
}

/** Whether media work outside a job lets everything else go first. */
export function backgroundQos(): boolean {
  return policy().qos
}

export function processingSettings(): ProcessingSettings {
  return notBuilt('processingSettings')
}

export function setMode(mode: Pace) {
  return notBuilt('setMode', mode)
}

export function isPaused(): boolean {
  return notBuilt('isPaused')
}

/** Holds background work, or lets it go on. */
export function setPaused(paused: boolean) {
  return notBuilt('setPaused', paused)
}

/** Undefined where none is taken: on all but Macs. */
export function powerReading(): PowerReading | undefined {
  return notBuilt('powerReading')
}

/** What cutting and rendering try first. */
export function splitEncoder(): VideoEncoder {
  return notBuilt('splitEncoder')
}

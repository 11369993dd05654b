import { notBuilt } from '../state/not-built.ts'
import type { MediaWork } from '../types/job.ts'
import type { FrameFacts, ProbeFacts, SoundFacts } from '../types/media.ts'

/** Fails with “no video stream”. */
export async function probeVideo(file: string, work: MediaWork = {}): Promise<ProbeFacts> {
  return notBuilt('probeVideo', file, work)
}

export async function probeImage(file: string, work: MediaWork = {}): Promise<ProbeFacts> {
  return notBuilt('probeImage', file, work)
}

/** Fails with “no sound in it”. */
export async function probeSound(file: string, work: MediaWork = {}): Promise<SoundFacts> {
  return notBuilt('probeSound', file, work)
}

export async function frameInfo(file: string): Promise<FrameFacts> {
  return notBuilt('frameInfo', file)
}

export async function hasAudio(file: string): Promise<boolean> {
  return notBuilt('hasAudio', file)
}

import { notBuilt } from '../../state/not-built.ts'
import type { MakingAttachment, MakingInput } from '../types/records.ts'

/** Takes in a sound to attach. What can’t be one is refused in words. */
export async function addSound(name: string, bytes: Uint8Array): Promise<MakingInput> {
  return notBuilt('sounds', name, bytes)
}

/** A sound file’s length; undefined for what has no sound. */
export async function soundSeconds(path: string): Promise<number | undefined> {
  return notBuilt('sounds', path)
}

/** Moves the attached sounds into the project’s folder, or copies those of another project. */
export async function claimInputs(
  project: string,
  folder: string,
  attachments: readonly MakingAttachment[],
): Promise<MakingAttachment[]> {
  return notBuilt('sounds', project, folder, attachments)
}

/** Removes sounds that were brought along long ago and never sent. */
export async function sweepInputs(): Promise<void> {}

import { notBuilt } from './not-built.ts'
import type { BackgroundArgs, Command, RunOptions } from './types.ts'

/** The command of ffmpeg with these arguments, after those that every call has. */
export function ffmpeg(...args: string[]): Command {
  return notBuilt('ffmpeg', args)
}

export function ffprobe(...args: string[]): Command {
  return notBuilt('ffprobe', args)
}

/**
 * A file as ffmpeg’s input: `-i` with what keeps it from being read as a list of other files or as a
 * pattern of names. ffprobe takes the same.
 */
export function input(file: string): string[] {
  return notBuilt('input', file)
}

/** Empty groups for work that isn’t in the background. */
export function bgArgs(background = false): BackgroundArgs {
  return notBuilt('bgArgs', background)
}

/** Runs it to its end; answers what it printed, if that is collected. Fails with a `ProcessError`. */
export async function run(command: Command, options: RunOptions = {}): Promise<string> {
  return notBuilt('run', command, options)
}

/** The same for a program that prints a picture or raw frames. */
export async function runBytes(
  command: Command,
  options: Pick<RunOptions, 'background' | 'signal'> = {},
): Promise<Uint8Array> {
  return notBuilt('runBytes', command, options)
}

/** Whether ffmpeg can use a Mac’s video chip here. It is asked once. */
export async function hasVideoToolbox(): Promise<boolean> {
  return notBuilt('hasVideoToolbox')
}

/** A program that didn’t start, or that ended badly. */
export class ProcessError extends Error {}

/** No ffmpeg or ffprobe is to be had. */
export class ToolMissing extends Error {
  failure: { via: 'studio'; code: 'tool'; message: string }

  constructor(line: string) {
    super(line)
    this.failure = { via: 'studio', code: 'tool', message: line }
  }
}

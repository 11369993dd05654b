import { kindOfFile } from './kind-of-file.ts'
import { toolHere } from './tools.ts'
import type { BackgroundArgs, Command } from './types.ts'

/**
 * What ffmpeg may take a file for: the formats of the kinds that the app knows. Left to guess, it
 * also reads lists of other files, and shows whatever of this computer they name.
 */
const FORMATS = [
  ...['mov', 'matroska', 'avi', 'mpegts', 'gif'],
  ...['mp3', 'aac', 'wav', 'flac', 'ogg', 'aiff'],
  ...['jpeg_pipe', 'png_pipe', 'webp_pipe', 'tiff_pipe', 'bmp_pipe'],
].join(',')

/** Pictures that ffmpeg reads like videos. */
const MOVING = /\.(gif|avif|heic|heif)$/i

/** The command of ffmpeg with these arguments, after those that every call has. */
export function ffmpeg(...args: string[]): Command {
  return [toolHere('ffmpeg'), '-hide_banner', '-nostdin', '-loglevel', 'error', ...args]
}

export function ffprobe(...args: string[]): Command {
  return [toolHere('ffprobe'), '-v', 'error', ...args]
}

/**
 * A file as ffmpeg’s input: `-i` with what keeps it from being read as a list of other files or as a
 * pattern of names. ffprobe takes the same.
 */
export function input(file: string): string[] {
  // By its name alone a photo called “100%d.jpg” is a pattern, which a pipe’s pictures never are.
  const isPhoto = kindOfFile(file) === 'image' && !MOVING.test(file)
  return [...(isPhoto ? ['-f', 'image2pipe'] : ['-format_whitelist', FORMATS]), '-i', file]
}

/** Empty groups for work that isn’t in the background. */
export function bgArgs(background = false): BackgroundArgs {
  if (!background) return { global: [], input: [], output: [] }
  return {
    global: ['-filter_threads', '1', '-filter_complex_threads', '1'],
    input: ['-threads', '2'],
    output: ['-threads', '2'],
  }
}

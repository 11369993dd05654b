import { fixed } from '#packages/media'
import type { RangeOptions, Steadying } from '../types/media.ts'

interface Level {
  /** How shaky it may be, from 1 to 10. */
  shakiness: number
  /** Seconds over which the movement is smoothed. */
  smoothed: number
  /** Pixels within which deshake looks for what moved. */
  range: number
}

const LEVELS: Record<Steadying, Level> = {
  light: { shakiness: 4, smoothed: 0.25, range: 16 },
  medium: { shakiness: 6, smoothed: 0.5, range: 32 },
  strong: { shakiness: 9, smoothed: 1, range: 64 },
}

type Steady = NonNullable<RangeOptions['stabilize']>

/** The filter that writes how a video shakes into a file. */
export function findShaking({ level }: Steady, file: string): string {
  const { shakiness } = LEVELS[level]
  return `vidstabdetect=shakiness=${shakiness}:accuracy=15:result=${filterText(file)}`
}

/** The filters that read it there and move each frame back. */
export function undoShaking({ level, zoom }: Steady, file: string, fps: number): string {
  const smoothing = Math.max(5, Number(fixed(LEVELS[level].smoothed * fps, 0)))
  const edges = zoom ? 'optzoom=1' : 'optzoom=0:crop=black'
  const transform = `input=${filterText(file)}:smoothing=${smoothing}:${edges}:interpol=bicubic`
  return `vidstabtransform=${transform},unsharp=5:5:0.8:3:3:0.4`
}

/** Finds and undoes it in one go, less well. */
export function deshake({ level, zoom }: Steady): string {
  const { range } = LEVELS[level]
  return `deshake=rx=${range}:ry=${range}:edge=${zoom ? 'mirror' : 'blank'}`
}

/**
 * A text as a filter’s option. ffmpeg reads it twice, for the graph and for the filter:
 * https://ffmpeg.org/ffmpeg-filters.html#Notes-on-filtergraph-escaping
 */
function filterText(text: string): string {
  return text.replace(/[\\':]/g, '\\$&').replace(/[\\'[\],;]/g, '\\$&')
}

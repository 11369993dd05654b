import { LEVEL_NAME } from '../models/words.ts'
import type { CapturePrice } from '../types/capture.ts'
import type { CaptureLevel } from '../types/model.ts'

interface LevelFacts {
  /** Object Capture’s own name for it. */
  apple: string
  line: string
  /** Seconds that each photo takes. */
  secs: number
}

/** In the order in which they are offered. */
const LEVELS: Record<CaptureLevel, LevelFacts> = {
  rough: { apple: 'preview', line: 'a quick look, small', secs: 1 },
  good: { apple: 'reduced', line: 'for the web and AR', secs: 3 },
  best: { apple: 'medium', line: 'for a close look', secs: 5 },
  finest: { apple: 'full', line: 'all it can, big files', secs: 8 },
}

const START_SECS = 30

/** What each level would take for so many photos; a video that isn’t cut yet has none. */
export function levelsFor(count: number, isVideo: boolean): CapturePrice['levels'] {
  return Object.entries(LEVELS).map(([id, { apple, line }]) => {
    const level = id as CaptureLevel
    return {
      level,
      name: LEVEL_NAME[level],
      apple,
      line,
      minutes: minutesOf(level, count, isVideo),
    }
  })
}

export function minutesOf(level: CaptureLevel, count: number, isVideo: boolean): string {
  if (isVideo && count === 0) return 'a few minutes'
  const minutes = Math.round((START_SECS + count * LEVELS[level].secs) / 60)
  return minutes > 1 ? `about ${minutes} minutes` : 'about a minute'
}

export function appleDetail(level: CaptureLevel): string {
  return LEVELS[level].apple
}

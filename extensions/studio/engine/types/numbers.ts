import type { MontageShape } from './montage.ts'

/*
 * The figures that several rooms of Studio must agree on. What only one file needs stands there.
 */

/** A scene score from which on there is a hard cut, and the shortest clip between two, in seconds. */
export const CUT_THRESHOLD = 0.3
export const SHORTEST_CLIP = 1

/** Two that differ in at most so many bits of their fingerprints look alike. */
export const ALIKE = {
  image: 6,
  /** Of a video’s three frames each, and all together. */
  videoFrame: 12,
  video: 24,
}

/** Seconds over which the end of a seamless loop fades into its start. */
export function seamOf(length: number) {
  return Math.min(1, length / 4)
}

/** Seconds of video that smooth slow motion takes. */
export const LONGEST_SLOW_MOTION = 30

/** Million bytes. */
export const COMPRESS_TARGETS = [10, 25, 50, 100]

export const GIF_WIDTHS = [320, 480, 640]
/** Frames a second. */
export const GIF_RATES = [10, 15, 24]

/** Pixels; the shorter side is always 1080. */
export const MONTAGE_SIZES: Record<MontageShape, { width: number; height: number }> = {
  '9:16': { width: 1080, height: 1920 },
  '16:9': { width: 1920, height: 1080 },
  '1:1': { width: 1080, height: 1080 },
  '4:5': { width: 1080, height: 1350 },
}

/** How long a photo shows in a montage. */
export const PHOTO_SECONDS = 3

export const STORYBOARD = {
  /** Frames in one, and when nobody says how many. */
  least: 3,
  most: 24,
  usual: 6,
  /** Frames that are looked at, and their width in pixels. */
  mostLooked: 240,
  width: 96,
  /** Seconds from a hard cut within which a frame is half as good. */
  nearCut: 0.15,
}

/** Distances of the feed’s prints, which go from 0 for the same to 2. */
export const FEED = {
  /** Numbers in a print: one for each bit of a fingerprint. */
  size: 64,
  nearCopy: 0.2,
  /** How far a dislike reaches. */
  dislike: 0.5,
  sameInterest: 0.6,
  different: 0.9,
}

/** Items of one answer of the search. */
export const FOUND_PAGE = 60

/** Frames of a filmstrip. */
export const MOST_STRIP_FRAMES = 240

/** Jobs of the person’s at once. No policy holds them back. */
export const USER_LANE = 2

/** Milliseconds: between two readings of the power, between two written progresses of a job. */
export const POWER_EVERY = 30_000
export const PROGRESS_EVERY = 250

/** Milliseconds without a change in the Library’s folder before it is looked through. */
export const SCAN_WAIT = 1_500

/** With more files in work than this, the window hears of them together, every so many ms. */
export const MANY_FILES = 100
export const MANY_FILES_EVERY = 2_000

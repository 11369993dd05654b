import type { FrameCandidate } from './candidates.ts'
import { distance } from './signature.ts'

/** Shares of the best frame’s quality: of one that will do, and of one to show a new shot by. */
const GOOD = 0.35
const GOOD_FOR_A_SHOT = 0.6

/** What a frame is worth by itself, and by how much it is unlike those picked and far from them. */
const BASE = 0.15
const UNLIKE = 4
const SPREAD = 0.6

const NEW_SHOT = 1.6
/** What each picked frame of its own shot takes away. */
const SAME_SHOT = 0.35

/** A frame beside those picked so far. */
interface Rival {
  frame: FrameCandidate
  /** Seconds to the nearest of them. */
  near: number
  /** How unlike the likest of them it is. */
  unlike: number
}

/**
 * Picks so many frames that are good, unlike one another, and spread over the video and its shots. On a
 * short video it may be fewer. They come in order of time.
 */
export function pick(
  frames: readonly FrameCandidate[],
  count: number,
  seconds: number,
): FrameCandidate[] {
  const byQuality = frames.toSorted((one, other) => other.quality - one.quality)
  const best = byQuality[0]?.quality || 1
  const good = frames.filter(({ quality }) => quality >= GOOD * best)
  const pool = good.length >= count ? good : byQuality.slice(0, count)
  const most = Math.min(count, pool.length)
  const rivals = pool.map((frame): Rival => ({ frame, near: Infinity, unlike: Infinity }))

  const picked: FrameCandidate[] = []
  let next = most > 0 ? byQuality[0] : undefined
  while (next) {
    const { t, sig } = next
    picked.push(next)
    if (picked.length === most) break
    for (const rival of rivals) {
      rival.near = Math.min(rival.near, Math.abs(rival.frame.t - t))
      rival.unlike = Math.min(rival.unlike, distance(rival.frame.sig, sig))
    }
    next = bestFrame(rivals, { picked, best, share: seconds / most })
  }
  return picked.sort((one, other) => one.t - other.t)
}

interface Picking {
  picked: readonly FrameCandidate[]
  /** The highest quality of all. */
  best: number
  /** The seconds of the video for each frame to pick. */
  share: number
}

function bestFrame(rivals: readonly Rival[], picking: Picking): FrameCandidate | undefined {
  let winner: FrameCandidate | undefined
  let highest = Number.NEGATIVE_INFINITY
  for (const rival of rivals) {
    // No moment shows twice.
    if (rival.near < picking.share / 3 || picking.picked.includes(rival.frame)) continue
    const score = scoreOf(rival, picking)
    if (score > highest) {
      winner = rival.frame
      highest = score
    }
  }
  return winner
}

function scoreOf({ frame, near, unlike }: Rival, { picked, best, share }: Picking): number {
  const ofShot = picked.filter(({ shot }) => shot === frame.shot).length
  const quality = frame.quality / best
  const spread = Math.min(1, near / share)
  const score = quality ** 2 * (BASE + UNLIKE * unlike + SPREAD * spread)
  const isNewShot = ofShot === 0 && quality >= GOOD_FOR_A_SHOT
  return ((isNewShot ? NEW_SHOT : 1) * score) / (1 + SAME_SHOT * ofShot)
}

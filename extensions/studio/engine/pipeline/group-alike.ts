import { bitsIn, hashParts } from '../reading/hamming.ts'
import type { DuplicateGroup } from '../types/duplicates.ts'
import type { LibraryItem } from '../types/item.ts'
import { ALIKE } from '../types/numbers.ts'
import { joinedSets } from './joined-sets.ts'

/** By what items are compared. */
export type Look = Pick<
  LibraryItem,
  'id' | 'kind' | 'parent' | 'sha256' | 'phash' | 'vhash' | 'seconds'
>

export type AlikeGroup = Pick<DuplicateGroup, 'kind' | 'similarity' | 'members'>

type Sets = ReturnType<typeof joinedSets>

interface Photo {
  /** Its place among all. */
  at: number
  high: number
  low: number
  /** How many photos it stands for. */
  count: number
}

interface Video {
  at: number
  seconds: number
  frames: [high: number, low: number][]
}

/**
 * A fingerprint in pieces, as masks of its two words: one more than the bits by which two that look
 * alike may differ. So they agree in a piece, and nobody else need be compared.
 */
const PIECES: [high: number, low: number][] = [
  [0xff800000, 0],
  [0x007fc000, 0],
  [0x00003fe0, 0],
  [0x0000001f, 0xf0000000],
  [0, 0x0ffc0000],
  [0, 0x0003fe00],
  [0, 0x000001ff],
]

/** Groups what is the same or looks alike, given in the Library’s order. */
export function groupAlike(looks: Look[]): AlikeGroup[] {
  const sets = joinedSets(looks.length)
  joinCopies(looks, sets)
  joinPhotos(looks, sets)
  joinVideos(looks, sets)
  return sets.all().map(({ members, distance }) => {
    const group = members.flatMap((at) => looks[at] ?? [])
    const digest = group[0]?.sha256
    const isExact = digest !== undefined && group.every(({ sha256 }) => sha256 === digest)
    return {
      kind: isExact ? 'exact' : 'near',
      similarity: isExact ? 100 : Math.round((1 - distance / 64) * 1000) / 10,
      members: group.map(({ id }) => id).sort(),
    }
  })
}

function joinCopies(looks: Look[], sets: Sets) {
  const firsts = new Map<string, number>()
  for (const [at, look] of looks.entries()) {
    const { sha256 } = look
    if (!sha256) continue
    const first = firsts.get(sha256)
    if (first === undefined) firsts.set(sha256, at)
    // Copies that also look alike count as a pair when they are compared.
    else sets.join(first, at, 0, areRelated(looks[first], look) ? 1 : 0)
  }
}

function joinPhotos(looks: Look[], sets: Sets) {
  const photos = distinctPhotos(looks, sets)
  for (const [index, piece] of PIECES.entries()) {
    const earlier = PIECES.slice(0, index)
    for (const bucket of Map.groupBy(photos, ({ high, low }) =>
      bitsInPiece(piece, high, low),
    ).values()) {
      eachNearPair(bucket, (photo, other, distance) => {
        if (areRelated(looks[photo.at], looks[other.at])) return
        const [high, low] = [photo.high ^ other.high, photo.low ^ other.low]
        const isCompared = earlier.some((before) => bitsInPiece(before, high, low) === 0)
        if (!isCompared) sets.join(photo.at, other.at, distance, photo.count * other.count)
      })
    }
  }
}

/** Millions of pairs are compared here, and most differ enough in their first words. */
function eachNearPair(photos: Photo[], join: (one: Photo, other: Photo, distance: number) => void) {
  for (const [index, photo] of photos.entries()) {
    for (let next = index + 1; next < photos.length; next++) {
      const other = photos[next]
      if (!other) break
      const inHigh = bitsIn(photo.high ^ other.high)
      if (inHigh > ALIKE.image) continue
      const distance = inHigh + bitsIn(photo.low ^ other.low)
      if (distance <= ALIKE.image) join(photo, other, distance)
    }
  }
}

/** One for all that look exactly the same, but for those cut or made from another. */
function distinctPhotos(looks: Look[], sets: Sets): Photo[] {
  const sources = new Set(looks.map(({ parent }) => parent))
  const firsts = new Map<string, Photo>()
  const photos: Photo[] = []
  for (const [at, { id, kind, phash, parent }] of looks.entries()) {
    if (kind !== 'image' || !phash) continue
    const isAlone = !parent && !sources.has(id)
    const first = isAlone ? firsts.get(phash) : undefined
    if (first) {
      sets.join(first.at, at, 0, first.count)
      first.count++
      continue
    }
    const [high, low] = hashParts(phash)
    // Whole numbers of 32 bits with a sign are what is compared fastest.
    const photo = { at, high: high | 0, low: low | 0, count: 1 }
    photos.push(photo)
    if (isAlone) firsts.set(phash, photo)
  }
  return photos
}

function joinVideos(looks: Look[], sets: Sets) {
  const videos = looks
    .flatMap(({ kind, vhash, seconds }, at): Video[] =>
      kind === 'video' && vhash && seconds
        ? [{ at, seconds, frames: vhash.split(',').map(hashParts) }]
        : [],
    )
    .sort((one, other) => one.seconds - other.seconds)
  for (const [index, video] of videos.entries()) {
    for (let next = index + 1; next < videos.length; next++) {
      const longer = videos[next]
      if (!longer || longer.seconds - video.seconds > slackOf(longer)) break
      const first = longer.at < video.at ? longer : video
      if (longer.seconds - video.seconds > slackOf(first)) continue
      if (areRelated(looks[video.at], looks[longer.at])) continue
      const distances = video.frames.map((frame, point) =>
        frameDistance(frame, longer.frames[point]),
      )
      const sum = distances.reduce((total, distance) => total + distance, 0)
      if (Math.max(...distances) > ALIKE.videoFrame || sum > ALIKE.video) continue
      sets.join(video.at, longer.at, sum / 3)
    }
  }
}

/** By how many seconds another video may be shorter or longer. */
function slackOf({ seconds }: Video): number {
  return Math.max(1, seconds * 0.02)
}

function frameDistance(one: Video['frames'][0], other: Video['frames'][0] = [0, 0]): number {
  return bitsIn(one[0] ^ other[0]) + bitsIn(one[1] ^ other[1])
}

function bitsInPiece(piece: [number, number], high: number, low: number): number {
  return (high & piece[0]) | (low & piece[1])
}

/** Cut or made one from the other, or both from the same. */
function areRelated(one?: Look, other?: Look): boolean {
  if (!one || !other) return false
  if (one.parent !== undefined && one.parent === other.parent) return true
  return one.parent === other.id || other.parent === one.id
}

import { sameShape } from '../pictures/same-shape.ts'
import type { PageInfo } from '../types/info.ts'

const MOST = 8

/** YouTube’s pictures of a video go by fixed names: https://img.youtube.com/vi/<id>/<name>.jpg */
const YT_PIC =
  /^https?:\/\/(?:i\d*\.ytimg|img\.youtube)\.com\/(?:vi|vi_webp|an_webp)\/[^/]+\/(\w+)\.\w+$/

const YT_SIZE: Record<string, [width: number, height: number]> = {
  maxresdefault: [1280, 720],
  hq720: [1280, 720],
  sddefault: [640, 480],
  hqdefault: [480, 360],
  mqdefault: [320, 180],
  default: [120, 90],
  oar2: [1080, 1920],
}

interface Candidate {
  url: string
  size: [width: number, height: number]
  preference: number
}

/** Addresses of a link’s pictures, best first, eight at most. */
export function picturesOf(info: PageInfo): string[] {
  const shape = shapeOf(info)
  const candidates: Candidate[] = []
  for (const { url, width, height, preference } of info.thumbnails ?? []) {
    if (!url) continue
    const size = YT_SIZE[YT_PIC.exec(url)?.[1] ?? ''] ?? [width ?? 0, height ?? 0]
    candidates.push({ url, size, preference: preference ?? 0 })
  }
  const own = info.thumbnail
  if (own && !candidates.some(({ url }) => url === own)) {
    candidates.push({ url: own, size: [0, 0], preference: 0 })
  }
  const isUpright = shape !== undefined && shape < 1 / 1.15
  if (isUpright && info.id && info.extractor_key?.toLowerCase() === 'youtube') {
    const url = `https://i.ytimg.com/vi/${encodeURIComponent(info.id)}/oar2.jpg`
    candidates.push({ url, size: [1080, 1920], preference: 0 })
  }

  const ranked = candidates
    .filter(({ url }) => /^https?:\/\//i.test(url))
    .map(({ url, size, preference }, place) => {
      const [width, height] = size
      const isWebp = /\.webp(\?|$)/i.test(url)
      const marks = [fitOf(size, shape), width * height, isWebp ? 0 : 1, preference]
      return { url, marks: [...marks, url === own ? 1 : 0, place] }
    })
    .sort((a, b) => {
      const at = a.marks.findIndex((mark, index) => mark !== b.marks[index])
      return (b.marks[at] ?? 0) - (a.marks[at] ?? 0)
    })
  return [...new Set(ranked.map(({ url }) => url))].slice(0, MOST)
}

/** A video’s width by its height. */
export function shapeOf(info: PageInfo): number | undefined {
  return info.width && info.height ? info.width / info.height : undefined
}

/** 2 for a picture of the video’s shape, 1 where that isn’t known, 0 for another shape. */
function fitOf([width, height]: Candidate['size'], shape: number | undefined) {
  if (!width || !height || !shape) return 1
  return sameShape(width / height, shape) ? 2 : 0
}

import { limitsOf } from '../models/entry-facts.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { AcceptLimits, ModelEntry } from '../types/model.ts'

/** Shapes are measured on even pixels. */
const SLACK = 0.01

/** Why a clip is too small for a model, or of the wrong shape. */
export function clipSizeProblem(entry: ModelEntry, { videos }: PreparedMedia): string | undefined {
  const limits = limitsOf(entry, 'video')
  for (const [at, { width, height }] of videos.entries()) {
    const clip = videos.length > 1 ? `Clip ${at + 1}` : 'The clip'
    const problem =
      width > 0 && height > 0 && sizeProblem(limits, { clip, name: entry.name, width, height })
    if (problem) return problem
  }
  return undefined
}

function sizeProblem(
  { minPixels = 0, minSide = 0, minRatio, maxRatio }: AcceptLimits,
  { clip, name, width, height }: { clip: string; name: string; width: number; height: number },
): string | undefined {
  const size = `${width}×${height}`
  const pixels = width * height
  if (pixels < minPixels) {
    const has = pixels.toLocaleString('en-US')
    const least = minPixels.toLocaleString('en-US')
    return `${clip} is too small for ${name}: ${size} is ${has} pixels a frame, and it takes at least ${least}. Use a bigger clip (480p or more), or upscale it first.`
  }
  if (Math.min(width, height) < minSide) {
    return `${clip} is too small for ${name}: ${size}, and it takes clips at least ${minSide} px on each side.`
  }
  const ratio = width / height
  if (ratio < (minRatio ?? 0) - SLACK || ratio > (maxRatio ?? Infinity) + SLACK) {
    return `${clip} is ${size}: ${name} takes shapes from ${minRatio ?? 'any'}:1 to ${maxRatio ?? 'any'}:1.`
  }
  return undefined
}

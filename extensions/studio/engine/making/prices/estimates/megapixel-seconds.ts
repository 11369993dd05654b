import { usd } from '#packages/contracts'
import { limitsOf } from '../../models/entry-facts.ts'
import type { VideoPricing } from '../../types/prices.ts'
import { fitVideo } from '../shapes.ts'
import { Missing, skuUsd } from './need.ts'
import { rate } from './price-words.ts'
import type { RunPrice, VideoRun } from './run-price.ts'

const MEGAPIXEL = 2 ** 20

/** An upscaler is billed by the size and the length of what it makes. */
export function megapixelSeconds(
  { maxMP, key }: Extract<VideoPricing, { rule: 'megapixel-seconds' }>,
  { entry, params, facts, view }: VideoRun,
): RunPrice {
  const [clip] = facts.videos
  if (!clip) throw new Missing('Attach a clip to price an upscale')
  const sides = fitVideo(clip.width, clip.height, entry.prep.video?.maxHeight ?? 1440)
  const [width, height] = frameOf(sides, params.scale ?? 2, maxMP * MEGAPIXEL)
  const megapixels = (width * height) / MEGAPIXEL
  const seconds = Math.min(clip.duration, limitsOf(entry, 'video').maxSeconds ?? Infinity)
  const price = skuUsd(view, key)
  return {
    lines: [
      {
        label: `${megapixels.toFixed(2)} MP × ${seconds.toFixed(1)} s × ${usd(price)}`,
        amount: megapixels * seconds * price,
      },
    ],
    basis: [
      `megapixel-seconds: output ${width}×${height} = ${megapixels.toFixed(3)} MP (2^20 px) × ${seconds.toFixed(2)} s × sku.${key} ${rate(price)} (precise, creativity 0)`,
    ],
  }
}

function frameOf(
  sides: [width: number, height: number],
  scale: number,
  mostPixels: number,
): [width: number, height: number] {
  const [width, height] = sides
  const larger: [number, number] = [Math.round(width * scale), Math.round(height * scale)]
  const pixels = larger[0] * larger[1]
  if (pixels <= mostPixels) return larger
  const shrink = Math.sqrt(mostPixels / pixels)
  return [Math.floor(larger[0] * shrink), Math.floor(larger[1] * shrink)]
}

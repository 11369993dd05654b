import type { VideoPricing } from '../../types/prices.ts'
import { megapixelSeconds } from './megapixel-seconds.ts'
import { discountOf } from './need.ts'
import type { PricedRun, RunPrice, VideoRun } from './run-price.ts'
import { runwareRates } from './runware-rates.ts'
import { seedanceTokens } from './seedance-tokens.ts'
import { videoSeconds } from './video-seconds.ts'

/** What a video costs, as its service bills it. */
export function videoRule(run: PricedRun): RunPrice {
  const { pricing } = run.entry
  const videoRun = withSettings(run)
  switch (pricing.rule) {
    case 'runware-rates':
      return runwareRates(pricing, videoRun)
    case 'video-seconds':
    case 'seedance-tokens':
    case 'megapixel-seconds':
      return discounted(fullPrice(pricing, videoRun), discountOf(run.view))
    default:
      throw new Error(`${run.entry.id}: ${pricing.rule} isn't a video rule`)
  }
}

function withSettings(run: PricedRun): VideoRun {
  const { entry, params } = run
  const { video } = entry
  if (!video) throw new Error(`${entry.id}: a video model says what it makes`)
  const audio = video.sound === 'choice' ? params.audio === true : video.sound === 'always'
  const sound = video.sound === 'choice' ? [audio ? 'sound' : 'silent'] : []
  const what = [...(params.resolution ? [params.resolution] : []), ...sound].join(' · ')
  return { ...run, video, audio, what }
}

/** By OpenRouter’s list, before any discount. */
function fullPrice(
  pricing: Exclude<VideoPricing, { rule: 'runware-rates' }>,
  run: VideoRun,
): RunPrice {
  switch (pricing.rule) {
    case 'video-seconds':
      return videoSeconds(pricing, run)
    case 'seedance-tokens':
      return seedanceTokens(pricing, run)
    case 'megapixel-seconds':
      return megapixelSeconds(pricing, run)
  }
}

function discounted(price: RunPrice, discount: number): RunPrice {
  if (discount === 0) return price
  return {
    ...price,
    lines: price.lines.map((line) => ({ ...line, amount: line.amount * (1 - discount) })),
    basis: [...price.basis, `× (1 − ${discount}) live discount`],
  }
}

import { count, usd } from '#packages/contracts'
import type { RunFacts, VideoPricing } from '../../types/prices.ts'
import { factRoles, refsFor } from '../run-inputs.ts'
import { discountOf, fittingRow, inHundredths, Missing, skuUsd } from './need.ts'
import { rate } from './price-words.ts'
import type { RunPrice, VideoRun } from './run-price.ts'

type Pricing = Extract<VideoPricing, { rule: 'video-seconds' }>

/** OpenRouter bills most videos by the second. */
export function videoSeconds(pricing: Pricing, run: VideoRun): RunPrice {
  const { entry, task, params, facts, view, audio, what } = run
  const { seconds: billed, minSeconds = 0, refVideoSeconds, perImage, minimum } = pricing
  const roles = factRoles(entry, task, facts)
  const refs =
    [...roles.images, ...roles.videos].includes('reference') || Boolean(facts.sounds?.length)
  const sku = fittingRow(pricing.skus, { resolution: params.resolution, audio, refs })
  if (!sku) throw new Missing(`No price for ${what || 'these settings'}`)
  const { key } = sku
  const price = skuUsd(view, key)

  const length = billedSeconds(pricing, run)
  const seconds = Math.max(length, minSeconds)
  const label = [
    `${seconds} s × ${usd(price)}`,
    what && `(${what})`,
    refs && sku.refs && '(references)',
    seconds > length && `(bills at least ${minSeconds} s)`,
  ]
  const lines = [{ label: label.filter(Boolean).join(' '), amount: seconds * price }]
  const basis: string[] = []

  const clips = refVideoSeconds
    ? facts.videos.filter((_, at) => roles.videos[at] === 'reference')
    : []
  if (refVideoSeconds && clips.length > 0) {
    const { max } = refVideoSeconds
    const all = clipSecondsBilled(clips, max)
    lines.push({ label: `${all} s of reference clips × ${usd(price)}`, amount: all * price })
    basis.push(`+ reference clips: Σ min(${max} s, clip) = ${all} s × sku.${key}`)
  }

  const isSource = billed === 'source-ceil'
  const inCents = inHundredths(key) ? ' (listed ×100: divided by 100)' : ''
  const rounded = isSource ? ' (source length rounded up)' : ''
  basis.push(`video-seconds: sku.${key} = ${rate(price)}/s${inCents} × ${seconds} s${rounded}`)

  const photos = perImage ? refsFor(entry, task, facts) - perImage.free : 0
  if (perImage && photos > 0) {
    const photo = skuUsd(view, perImage.key)
    const after = perImage.free > 0 ? ` after ${perImage.free} free` : ''
    lines.push({ label: `${count(photos, 'photo')} in × ${usd(photo)}`, amount: photos * photo })
    basis.push(`+ sku.${perImage.key} ${usd(photo)} per photo${after}`)
  }

  let note: string | undefined
  if (minimum) {
    const least = skuUsd(view, minimum)
    const charged = usd(least * (1 - discountOf(view)))
    const missing = least - lines.reduce((sum, { amount }) => sum + amount, 0)
    if (missing > 0) lines.push({ label: 'Minimum charge', amount: missing })
    basis.push(`minimum sku.${minimum} ${charged}`)
    note = `${entry.name} bills at least ${charged} a run`
  }
  return { lines, isMost: isSource || clips.length > 0, basis, note }
}

function billedSeconds({ seconds }: Pricing, { params, facts, video }: VideoRun): number {
  if (seconds !== 'source-ceil') return params.seconds ?? video.defaultSeconds
  const [clip] = facts.videos
  return clip ? Math.ceil(clip.duration) : (params.seconds ?? 0)
}

/** Each begun second counts, of each clip up to `most`. */
function clipSecondsBilled(clips: RunFacts['videos'], most: number): number {
  return clips.reduce((sum, { duration }) => sum + Math.min(most, Math.ceil(duration)), 0)
}

import { count, usd } from '#packages/contracts'
import { promptText } from '../../rules/instructions.ts'
import type { ImagePricing } from '../../types/prices.ts'
import { imageResolution, refsFor } from '../run-inputs.ts'
import { discountOf, Missing, need } from './need.ts'
import { rate } from './price-words.ts'
import type { PricedRun, RunPrice } from './run-price.ts'
import { textTokens } from './token-counts.ts'

interface PictureRun extends PricedRun {
  images: number
  /** The requests that make them. */
  calls: number
  /** Those that go into each request. */
  photos: number
  resolution?: string
}

type Rule<Name extends ImagePricing['rule']> = Extract<ImagePricing, { rule: Name }>

/** What pictures cost. */
export function imageRule(run: PricedRun): RunPrice {
  const { entry, task, params, facts, view } = run
  if (discountOf(view) > 0) {
    throw new Missing("A discount applies and it isn't known whether the image prices include it")
  }
  const images = params.count ?? 1
  const pictures: PictureRun = {
    ...run,
    images,
    calls: Math.ceil(images / (entry.image?.maxN ?? 1)),
    photos: refsFor(entry, task, facts),
    resolution: imageResolution(entry, task, params),
  }
  const { pricing } = entry
  switch (pricing.rule) {
    case 'image-tier-tokens':
      return byTier(pricing, pictures)
    case 'image-quality-tokens':
      return byQuality(pricing, pictures)
    case 'image-flat':
      return byPicture(pricing, pictures)
    case 'image-listing-tokens':
      return byListing(pricing, pictures)
    default:
      throw new Error(`${entry.id}: ${pricing.rule} isn't an image rule`)
  }
}

function byTier(
  { tokens, why }: Rule<'image-tier-tokens'>,
  { view, images, calls, resolution = '1K' }: PictureRun,
): RunPrice {
  const each = tokensFor(tokens, resolution)
  const out = need(view, 'img.output_image.token')
  const pictures = count(images, 'image')
  return {
    lines: [
      {
        label: `${pictures} × ${each} tokens (${resolution}) × ${rate(out)}`,
        amount: images * each * out,
      },
    ],
    basis: [
      `image-tier-tokens: ${resolution} = ${each} output tokens × img.output_image.token ${rate(out)}/token; one image per request (${count(calls, 'request')})`,
    ],
    note: resolution === '4K' ? why : undefined,
  }
}

function byQuality(
  { tokens, inputImageTokens }: Rule<'image-quality-tokens'>,
  { entry, task, params, facts, view, images, calls, photos }: PictureRun,
): RunPrice {
  const quality = params.quality ?? entry.image?.defaultQuality ?? 'medium'
  const each = tokensFor(tokens, quality)
  const out = need(view, 'img.output_image.token')
  const text = need(view, 'img.input_text.token')
  const words = textTokens(promptText(task, facts.prompt))
  const isSquare = (params.aspect ?? '1:1') === '1:1'
  const table = isSquare
    ? '(1024² table)'
    : '(1024² table; other shapes use fewer, so this is a bound)'
  const price: RunPrice = {
    lines: [
      {
        label: `${count(images, 'image')} × ${each} tokens (${quality}) × ${rate(out)}`,
        amount: images * each * out,
      },
      { label: `Prompt ≈ ${words} tokens × ${rate(text)}`, amount: calls * words * text },
    ],
    isMost: photos > 0 || !isSquare,
    basis: [`image-quality-tokens: ${quality} = ${each} output tokens ${table} × ${rate(out)}`],
  }
  if (photos > 0) {
    const photo = need(view, 'img.input_image.token')
    price.lines.push({
      label: `${count(photos, 'photo')} in ≤ ${inputImageTokens} tokens each × ${rate(photo)}`,
      amount: calls * photos * inputImageTokens * photo,
    })
    price.basis.push(
      `input photos: token count undocumented for GPT Image 2.5, bounded at ${inputImageTokens} each`,
    )
  }
  return price
}

function byPicture(
  { byResolution }: Rule<'image-flat'>,
  { view, images, calls, photos, resolution }: PictureRun,
): RunPrice {
  const tier = byResolution ? resolution : undefined
  const variant = tier ? `.${tier.toLowerCase()}` : ''
  const each = need(view, `img.output_image.image${variant}`)
  const photoKey = 'img.input_image.image'
  const photo = photos > 0 ? need(view, photoKey) : 0
  const lines = [
    {
      label: `${count(images, 'image')} × ${usd(each)}${tier ? ` (${tier})` : ''}`,
      amount: images * each,
    },
  ]
  if (photo > 0) {
    const all = photos * calls
    lines.push({ label: `${count(all, 'photo')} in × ${usd(photo)}`, amount: all * photo })
  }
  const andPhotos = photos > 0 ? ` + ${photoKey} ${usd(photo)} per photo per request` : ''
  return {
    lines,
    basis: [`image-flat: img.output_image.image${variant} ${usd(each)} per image${andPhotos}`],
  }
}

function byListing(
  { outTokens, inTokens, why }: Rule<'image-listing-tokens'>,
  { view, images, calls, photos }: PictureRun,
): RunPrice {
  const out = need(view, 'ep.image_output')
  const photo = view.get('ep.image_token') ?? 0
  const lines = [
    {
      label: `${count(images, 'image')} × ≈ ${outTokens} tokens × ${rate(out)}`,
      amount: images * outTokens * out,
    },
  ]
  if (photos > 0 && photo > 0) {
    const all = photos * calls
    lines.push({
      label: `${count(all, 'photo')} in ≈ ${inTokens} tokens each × ${rate(photo)}`,
      amount: all * inTokens * photo,
    })
  }
  const andPhotos =
    photos > 0 ? ` + ≈ ${inTokens} per photo in × ep.image_token ${rate(photo)}` : ''
  return {
    lines,
    isMost: true,
    basis: [
      `image-listing-tokens: ≈ ${outTokens} tokens per image × ep.image_output ${rate(out)}${andPhotos}; one image per request (${count(calls, 'request')})`,
    ],
    note: why,
  }
}

function tokensFor(tokens: Record<string, number>, size: string): number {
  const each = tokens[size]
  if (each === undefined) throw new Missing(`It isn't known how many tokens a ${size} image has`)
  return each
}

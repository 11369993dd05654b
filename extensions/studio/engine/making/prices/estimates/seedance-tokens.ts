import { SEEDANCE_DIMS } from '../../models/seedance-dims.ts'
import { FRAME_ROLES } from '../../rules/slots.ts'
import { toMillionth } from '../../rules/to-millionth.ts'
import type { VideoPricing } from '../../types/prices.ts'
import { factRoles } from '../run-inputs.ts'
import { nearestAspect } from '../shapes.ts'
import { fittingRow, Missing, need } from './need.ts'
import { kTokens, rate } from './price-words.ts'
import type { RunPrice, VideoRun } from './run-price.ts'

type Pricing = Extract<VideoPricing, { rule: 'seedance-tokens' }>

const FPS = 24
/** The pixels of a video token. */
const TOKEN = 1024

/** Seedance counts tokens by the size and the length of the video. */
export function seedanceTokens(pricing: Pricing, run: VideoRun): RunPrice {
  const { params, facts, video } = run
  const resolution = params.resolution ?? video.defaultResolution
  const sizes = SEEDANCE_DIMS[pricing.family][resolution]
  if (!sizes) throw new Missing(`No Seedance size table for ${resolution}`)
  const { aspect, follows } = followedShape(run, Object.keys(sizes))
  const size = sizes[aspect] ?? sizes['16:9']
  if (!size) throw new Missing(`No Seedance size for ${aspect} at ${resolution}`)

  const seconds = params.seconds ?? video.defaultSeconds
  if (facts.videos.length > 0) return withClips(pricing, run, { size, seconds, resolution })
  const [width, height] = size
  const { key, price } = tokenUsd(pricing.rates, run, resolution, 'rate')
  const tokens = (width * height * (FPS * seconds + 1)) / TOKEN
  const shape = follows ? ` (output follows ${follows}: ${aspect})` : ''
  return {
    lines: [
      {
        label: `${kTokens(tokens)} video tokens (${width}×${height}, ${seconds} s) × ${rate(price)}`,
        amount: tokens * price,
      },
    ],
    basis: [
      `seedance-tokens: ${width}×${height} × (24·${seconds} + 1) / 1024 = ${Math.round(tokens)} tokens × sku.${key} ${rate(price)}/token${shape}`,
    ],
  }
}

/** The picked shape, else that of the input which the video follows. */
function followedShape({ entry, task, params, facts, video }: VideoRun, aspects: string[]) {
  if (params.aspect && params.aspect !== 'auto') return { aspect: params.aspect }
  const roles = factRoles(entry, task, facts).images
  const frame = facts.images.find((_, at) => {
    const role = roles[at]
    return role !== undefined && FRAME_ROLES.includes(role)
  })
  const input = frame ?? facts.videos[0] ?? facts.images[0]
  const aspect = input && nearestAspect(input.width, input.height, aspects)
  if (!aspect) return { aspect: video.defaultAspect }
  if (frame) return { aspect, follows: 'the photo' }
  return { aspect, follows: input === facts.videos[0] ? 'the clip' : 'your reference' }
}

function withClips(
  { videoInputRates }: Pricing,
  run: VideoRun,
  {
    size: [width, height],
    seconds,
    resolution,
  }: { size: readonly [width: number, height: number]; seconds: number; resolution: string },
): RunPrice {
  const clips = run.facts.videos
  const secondsIn = toMillionth(clips.reduce((sum, { duration }) => sum + duration, 0))
  const { key, price } = tokenUsd(videoInputRates, run, resolution, 'video-input rate')
  const perSecond = (width * height * FPS) / TOKEN
  const tokensOut = perSecond * seconds
  const tokensIn = perSecond * secondsIn
  const yours = clips.length === 1 ? 'clip' : 'clips'
  return {
    lines: [
      {
        label: `${kTokens(tokensOut)} video tokens made (${width}×${height}, ${seconds} s) × ${rate(price)}`,
        amount: tokensOut * price,
      },
      {
        label: `${kTokens(tokensIn)} tokens for your ${yours} (${secondsIn} s, unconfirmed) × ${rate(price)}`,
        amount: tokensIn * price,
      },
    ],
    basis: [
      `seedance-tokens (video input): ${width}×${height} × 24 / 1024 × (${seconds} s out + ${secondsIn} s in) = ${Math.round(tokensOut + tokensIn)} tokens × sku.${key} ${rate(price)}/token`,
      'that the seconds going in count is unconfirmed: one real run settles it',
    ],
    note: 'Seedance also has a minimum charge with video input (amount not published)',
  }
}

function tokenUsd(
  rows: Pricing['rates'],
  { view, audio }: VideoRun,
  resolution: string,
  name: string,
): { key: string; price: number } {
  const row = fittingRow(rows, { resolution, audio })
  if (!row) throw new Missing(`No Seedance ${name} for ${resolution}`)
  return { key: row.key, price: need(view, `sku.${row.key}`) }
}

import { count, usd } from '#packages/contracts'
import { videoModeOf } from '../../models/entry-facts.ts'
import type { PhotoPrice, PriceView, RunFacts, VideoPricing } from '../../types/prices.ts'
import { factItems } from '../run-inputs.ts'
import { fitsResolution, Missing } from './need.ts'
import { rate } from './price-words.ts'
import type { RunPrice, VideoRun } from './run-price.ts'

type Pricing = Extract<VideoPricing, { rule: 'runware-rates' }>
type Rate = Pricing['rates'][number]

/** Runware bills by the video or by the second. */
export function runwareRates(pricing: Pricing, run: VideoRun): RunPrice {
  const { view, facts } = run
  const { label, per } = fittingRate(pricing, run)
  const price = view.get(`rw.${label}`)
  if (price === null) throw new Missing(`Runware no longer lists the price "${label}"`)

  const whole: RunPrice = {
    lines: [{ label: `1 video${inBrackets(label)}`, amount: price }],
    basis: [`runware-rates: rw."${label}" = ${usd(price)} per video`],
  }
  const video = per === 'run' ? whole : bySecond(pricing, run, label, price)
  const photos = photosPrice(pricing.perImage, facts, view)
  return photos
    ? {
        ...video,
        lines: [...video.lines, ...photos.lines],
        basis: [...video.basis, ...photos.basis],
      }
    : video
}

function fittingRate({ rates }: Pricing, { params, facts, video, audio, what }: VideoRun): Rate {
  const hasClip = facts.videos.length > 0
  const resolution = params.resolution ?? video.defaultResolution
  const row = rates.find(
    (each) =>
      fitsResolution(each.res, resolution) &&
      (each.audio ?? audio) === audio &&
      (each.video ?? hasClip) === hasClip,
  )
  if (row) return row
  const settings = hasClip
    ? what
      ? `${what} with a clip going in`
      : 'a clip going in'
    : what || 'these settings'
  throw new Missing(`Runware lists no price for ${settings}`)
}

function bySecond(
  { minSeconds = 0, clipSeconds }: Pricing,
  { entry, task, params, facts, video }: VideoRun,
  label: string,
  price: number,
): RunPrice {
  const lasts = videoModeOf(entry, task, factItems(entry, task, facts))?.seconds
  const follows = typeof lasts === 'string' ? lasts : undefined
  const settled = params.seconds ?? video.defaultSeconds
  const length = follows ? Math.ceil(settled) : settled
  const atLeast = Math.max(length, minSeconds)
  const clips = Math.ceil(facts.videos.reduce((sum, { duration }) => sum + duration, 0))
  const areClipsBilled = clipSeconds === true && facts.videos.length > 0
  const areClipsLonger = areClipsBilled && clips > atLeast
  const seconds = areClipsLonger ? clips : atLeast

  let why = ''
  if (areClipsLonger) why = ` (your clips' ${clips} s: at most)`
  else if (atLeast > length) why = ` (bills at least ${minSeconds} s)`
  let how = ''
  if (areClipsLonger) how = ' (the clips going in, longer than the output: an upper bound)'
  else if (follows) how = " (the input's length, rounded up)"
  else if (areClipsBilled) how = ' (upper bound: the clips may be billed too)'
  return {
    lines: [
      { label: `${seconds} s × ${usd(price)}${inBrackets(label)}${why}`, amount: seconds * price },
    ],
    isMost: follows !== undefined || areClipsBilled,
    basis: [`runware-rates: rw."${label}" = ${rate(price)}/s × ${seconds} s${how}`],
    note:
      follows && follows !== 'source'
        ? `The length follows your ${follows === 'audio' ? 'sound' : 'clip'} (${length} s)`
        : undefined,
  }
}

/** A model’s only rate may have no label. */
function inBrackets(label: string): string {
  return label && ` (${label})`
}

/** Every photo that goes in counts, whatever it is for. */
function photosPrice(
  perImage: PhotoPrice | undefined,
  { images }: RunFacts,
  view: PriceView,
): RunPrice | undefined {
  if (!perImage || images.length <= perImage.free) return undefined
  const { key, free } = perImage
  const price = view.get(key)
  if (price === null) throw new Missing('Runware no longer lists the price per photo')
  const paid = images.length - free
  const after = free > 0 ? ` (after the first ${free})` : ''
  return {
    lines: [{ label: `${count(paid, 'photo')} × ${usd(price)}${after}`, amount: paid * price }],
    basis: [
      `runware-rates: ${key} = ${usd(price)} per photo going in${free > 0 ? `, the first ${free} free` : ''}`,
    ],
  }
}

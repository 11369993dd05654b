import { isRecord } from '#packages/contracts'
import { fixed } from '#packages/media'
import type { Adjustments } from '../types/tool.ts'

type Slider = Exclude<keyof Adjustments, 'auto'>

const NEUTRAL: Record<Slider, number> = {
  brightness: 0,
  exposure: 0,
  contrast: 0,
  saturation: 0,
  shadows: 0,
  highlights: 0,
  vibrance: 0,
  warmth: 0,
  tint: 0,
  sharpness: 0,
}

const SLIDERS = Object.keys(NEUTRAL) as Slider[]

/** Complete adjustments from whatever came from outside. */
export function cleanAdjust(raw: unknown): Adjustments {
  const fields = isRecord(raw) ? raw : {}
  const adjustments: Adjustments = { auto: fields.auto === true, ...NEUTRAL }
  for (const slider of SLIDERS) {
    const value = numberOrZero(fields[slider])
    const least = slider === 'sharpness' ? 0 : -1
    adjustments[slider] = hundredths(Math.min(1, Math.max(least, value)))
  }
  return adjustments
}

/** As a chain of ffmpeg’s filters; "null", which changes nothing, when there are none. */
export function adjustFilter(adjustments: Adjustments): string {
  const { exposure, shadows, highlights, vibrance, warmth, tint, sharpness } = adjustments
  const brightness = adjustments.brightness * 0.25 + exposure * 0.15
  const contrast = 1 + adjustments.contrast * 0.5
  const saturation = 1 + adjustments.saturation * 0.8
  const gamma = 1 + exposure * 0.5 + shadows * 0.2 - highlights * 0.1

  const filters: string[] = []
  if (brightness !== 0 || contrast !== 1 || saturation !== 1 || gamma !== 1) {
    const light = `brightness=${fixed(brightness, 3)}:contrast=${fixed(contrast, 3)}`
    const color = `saturation=${fixed(saturation, 3)}:gamma=${fixed(Math.max(0.1, gamma), 3)}`
    filters.push(`eq=${light}:${color}`)
  }
  if (vibrance !== 0) filters.push(`vibrance=intensity=${fixed(vibrance * 0.6, 3)}`)
  if (warmth !== 0 || tint !== 0) {
    const [red, blue] = [fixed(warmth * 0.15, 3), fixed(-warmth * 0.15, 3)]
    filters.push(`colorbalance=rm=${red}:bm=${blue}:gm=${fixed(-tint * 0.1, 3)}`)
  }
  if (sharpness !== 0) filters.push(`unsharp=5:5:${fixed(sharpness * 1.5, 2)}:5:5:0`)
  return filters.join(',') || 'null'
}

/** 0 for what is no number. */
function numberOrZero(value: unknown): number {
  const isText = typeof value === 'string' && value.trim() !== ''
  const number = typeof value === 'number' || isText ? Number(value) : 0
  return Number.isFinite(number) ? number : 0
}

/** Halves go up: 0.285, which times 100 is a little less than 28.5, is 0.29, and -0.125 is -0.12. */
function hundredths(value: number): number {
  const rounded = Math.round(Number((value * 100).toPrecision(12)))
  // Without the sign of a zero.
  return rounded / 100 + 0
}

import { COLOUR_NAMES } from './colour-names.ts'

/*
 * Colours that are written out, and the kit’s own that stand for them. Whatever reads on up to an
 * end that may never come stops after a few letters: a library of 1 MB may stand in one line.
 */

const VALUE = /#[\da-f]{3,8}\b|(?:rgb|hsl)a?\([^)]{0,100}\)/gi
const REFERENCE = /var\([^)]{0,200}\)/gi
const BLUE_NAME = /^(?:[a-z]*blue|navy|indigo|cyan|aqua)$/i

export const BLUE_SAYS = 'the kit has no blue; use var(--ink) for what is pressed or picked'

/** Less than this is a grey. */
const COLOURED = 0.04

type Meaning = 'gold' | 'rose' | 'ok' | 'ask'

const NAME_MEANINGS: [Meaning, RegExp][] = [
  ['gold', /gold(?!enrod)/],
  ['rose', /red|crimson|pink|salmon|coral|tomato|maroon|magenta|fuchsia|rose|orchid/],
  ['ok', /green|lime|olive|teal|chartreuse|aquamarine|turquoise/],
  ['ask', /orange|yellow|khaki|wheat|moccasin|tan|peach|papaya|goldenrod/],
]

const GREY_NAME = /^(?:(?:dim|dark|slate)?gr[ae]y|silver)$/

/** Colours as values, but those that only stand in for one of the kit’s: `var(--ink, #000)`. */
export function colourValues(text: string): string[] {
  if (!text.includes('#') && !text.includes('(')) return []
  return withoutReferences(text).match(VALUE) ?? []
}

export function withoutReferences(text: string): string {
  return text.replace(REFERENCE, ' ')
}

export function isColourName(text: string): boolean {
  return COLOUR_NAMES.has(text.toLowerCase())
}

/** What is wrong with a colour that is written out; `where` is "of its own" or the like. */
export function colourSays(property: string, colour: string, where: string): string {
  const place = `(${property}: ${colour})`
  if (isBlue(colour)) return `blue ${place}: ${BLUE_SAYS}.`
  const token = tokenFor(property, colour)
  return `a colour ${where} ${place}: use ${token}; a colour written out breaks the person’s theme.`
}

function isBlue(colour: string) {
  if (BLUE_NAME.test(colour)) return true
  const { chroma, hue } = lchOf(colour) ?? { chroma: 0, hue: 0 }
  return chroma > COLOURED && hue >= 215 && hue <= 290
}

function tokenFor(property: string, colour: string) {
  const part = partOf(property.toLowerCase())
  const name = isColourName(colour) ? colour.toLowerCase() : undefined
  const lch = lchOf(colour)
  const meaning = name ? nameMeaning(name) : lch && hueMeaning(lch)

  if (meaning === 'gold') return 'var(--gold)'
  if (meaning) return part === 'ground' ? `var(--${meaning}-soft)` : `var(--${meaning})`
  if (part === 'ground') return 'var(--card)'
  if (part === 'line') return 'var(--hair)'
  const lightness = name && GREY_NAME.test(name) ? 0.6 : (lch?.lightness ?? 1)
  return part === 'words' && lightness > 0.45 && lightness < 0.75 ? 'var(--ink-2)' : 'var(--ink)'
}

function partOf(property: string) {
  if (['background', 'background-color', 'backgroundcolor'].includes(property)) return 'ground'
  if (/border|outline|shadow/.test(property)) return 'line'
  return property === 'color' ? 'words' : 'ink'
}

function nameMeaning(name: string) {
  return NAME_MEANINGS.find(([, pattern]) => pattern.test(name))?.[0]
}

function hueMeaning({ chroma, hue }: Lch): Meaning | undefined {
  if (chroma <= COLOURED) return undefined
  if (hue < 40 || hue >= 330) return 'rose'
  if (hue < 115) return 'ask'
  return hue < 215 ? 'ok' : undefined
}

interface Lch {
  /** From 0 to 1. */
  lightness: number
  chroma: number
  /** In degrees; 0 for a grey. */
  hue: number
}

/** A value in OKLCh: https://bottosson.github.io/posts/oklab/ */
function lchOf(colour: string): Lch | undefined {
  const channels = channelsOf(colour.trim().toLowerCase())
  if (!channels?.every(Number.isFinite)) return undefined
  const [r = 0, g = 0, b = 0] = channels.map((channel) =>
    channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4,
  )
  const long = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b)
  const medium = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b)
  const short = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b)
  const greenRed = 1.9779984951 * long - 2.428592205 * medium + 0.4505937099 * short
  const blueYellow = 0.0259040371 * long + 0.7827717662 * medium - 0.808675766 * short

  const chroma = Math.hypot(greenRed, blueYellow)
  const degrees = (Math.atan2(blueYellow, greenRed) * 180) / Math.PI
  return {
    lightness: 0.2104542553 * long + 0.793617785 * medium - 0.0040720468 * short,
    chroma,
    hue: chroma < 0.0001 ? 0 : (degrees + 360) % 360,
  }
}

/** Red, green and blue, from 0 to 1. */
function channelsOf(colour: string): number[] | undefined {
  if (colour.startsWith('#')) return hexChannels(colour.slice(1))
  const [, form, list = ''] = /^(rgb|hsl)a?\((.*)\)$/s.exec(colour) ?? []
  const parts = list.split(/[\s,/]+/).filter(Boolean)
  if (!form || parts.length < 3) return undefined
  if (form === 'hsl') return hslChannels(parts.map(Number.parseFloat))
  return parts.slice(0, 3).map((part) => Number.parseFloat(part) / (part.endsWith('%') ? 100 : 255))
}

function hexChannels(digits: string) {
  const all = digits.length <= 4 ? digits.replace(/./g, '$&$&') : digits
  if (all.length !== 6 && all.length !== 8) return undefined
  return [0, 2, 4].map((at) => Number.parseInt(all.slice(at, at + 2), 16) / 255)
}

/** https://www.w3.org/TR/css-color-4/#hsl-to-rgb */
function hslChannels([hue = 0, saturation = 0, lightness = 0]: number[]) {
  const light = lightness / 100
  const reach = (saturation / 100) * Math.min(light, 1 - light)
  return [0, 8, 4].map((shift) => {
    const turn = (((shift + hue / 30) % 12) + 12) % 12
    return light - reach * Math.max(-1, Math.min(turn - 3, 9 - turn, 1))
  })
}

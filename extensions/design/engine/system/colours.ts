type Channels = [red: number, green: number, blue: number]

const NUMBER = '(\\d+(?:\\.\\d*)?|\\.\\d+)'
const BETWEEN = '[\\s,]+'
const RGB = new RegExp(`^rgba?\\(\\s*${[NUMBER, NUMBER, NUMBER].join(BETWEEN)}(?![\\d.%])`)
const HSL = new RegExp(
  `^hsla?\\(\\s*${[`${NUMBER}(?:deg)?`, `${NUMBER}%`, `${NUMBER}%`].join(BETWEEN)}`,
)

/** "#rrggbb" without its alpha; undefined for all but hex, `rgb()` and `hsl()`. */
export function hexOf(value: string): string | undefined {
  const colour = value.trim().toLowerCase()
  if (/^#(?:[\da-f]{6}|[\da-f]{8})$/.test(colour)) return colour.slice(0, 7)
  if (/^#[\da-f]{3,4}$/.test(colour)) return colour.slice(0, 4).replace(/[\da-f]/g, '$&$&')

  const [, ...rgb] = RGB.exec(colour) ?? []
  if (rgb.length > 0) return toHex(rgb.map(Number) as Channels)
  const [, ...hsl] = HSL.exec(colour) ?? []
  if (hsl.length > 0) return toHex(fromHsl(hsl.map(Number) as Channels))
  return undefined
}

/** Nine colours from light to dark, a "#rrggbb" colour in their middle. */
export function rampOf(hex: string): string[] {
  return [
    ...[0.85, 0.65, 0.45, 0.2].map((share) => mix(hex, share, 255)),
    hex,
    ...[0.2, 0.4, 0.6, 0.75].map((share) => mix(hex, share, 0)),
  ]
}

/** A "#rrggbb" colour moved by a share of the way to white (255) or black (0). */
export function mix(hex: string, share: number, to: 0 | 255): string {
  return toHex(channelsOf(hex).map((channel) => channel + (to - channel) * share) as Channels)
}

/** The contrast ratio of two "#rrggbb" colours, with one decimal. */
export function contrast(a: string, b: string): number {
  return Math.round(ratioOf(a, b) * 10) / 10
}

/** As `contrast`, to the last digit. */
export function ratioOf(a: string, b: string): number {
  const lights = [luminance(a), luminance(b)]
  return (Math.max(...lights) + 0.05) / (Math.min(...lights) + 0.05)
}

export function levelOf(ratio: number): 'AAA' | 'AA' | 'AA large' | 'low' {
  if (ratio >= 7) return 'AAA'
  if (ratio >= 4.5) return 'AA'
  return ratio >= 3 ? 'AA large' : 'low'
}

/** From 0 for black to 1 for white: https://www.w3.org/TR/WCAG20/#relativeluminancedef */
export function luminance(hex: string): number {
  const [red, green, blue] = channelsOf(hex).map((channel) => {
    const part = channel / 255
    return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  }) as Channels
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function channelsOf(hex: string) {
  return [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)) as Channels
}

function toHex(channels: Channels) {
  const digits = channels.map((channel) =>
    Math.min(255, Math.round(channel)).toString(16).padStart(2, '0'),
  )
  return `#${digits.join('')}`
}

/** https://www.w3.org/TR/css-color-4/#hsl-to-rgb */
function fromHsl([hue, saturation, lightness]: Channels) {
  const light = Math.min(lightness, 100) / 100
  const spread = (Math.min(saturation, 100) / 100) * Math.min(light, 1 - light)
  return [0, 8, 4].map((offset) => {
    const turn = (offset + hue / 30) % 12
    return 255 * (light - spread * Math.max(-1, Math.min(turn - 3, 9 - turn, 1)))
  }) as Channels
}

import type { Look, ThemeColours } from '#packages/contracts'

export function isColour(value: unknown): value is string {
  return typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value)
}

/** "#fff" and "#2e3440ff" in six digits; undefined for what isn’t a full colour. */
export function sixDigits(colour: string): string | undefined {
  const [, short, long] = /^#(?:([0-9a-f]{3})f?|([0-9a-f]{6})(?:ff)?)$/i.exec(colour) ?? []
  if (long) return `#${long}`
  return short && `#${short.replace(/./g, '$&$&')}`
}

/** Light or dark as its colours are; `base` where they don’t say. */
export function lookOf({ ground, ink }: ThemeColours, base: Look): Look {
  if (ground) return isDark(ground) ? 'dark' : 'light'
  if (ink) return isDark(ink) ? 'light' : 'dark'
  return base
}

/** Black reads better than white on anything brighter: https://www.w3.org/TR/WCAG22/#dfn-contrast-ratio */
const MIDDLE = 0.179

function isDark(colour: string) {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const share = Number.parseInt(colour.slice(at, at + 2), 16) / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue < MIDDLE
}

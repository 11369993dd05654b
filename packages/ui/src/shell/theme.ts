import { COLOUR_KEYS, type DrawnTheme } from '#packages/contracts'

const SCHEMES = { dark: 'dark', light: 'light', mac: 'light dark' }

/** Puts a theme’s colours on the page; every other token follows from them. */
export function wearTheme({ look, colours }: DrawnTheme) {
  const { style } = document.documentElement
  style.colorScheme = SCHEMES[look]
  for (const key of COLOUR_KEYS) style.setProperty(`--${key}`, colours[key] ?? null)
}

import {
  CODE_FONTS,
  type FontKind,
  type FontValue,
  fontPick,
  TEXT_FONTS,
} from '#packages/contracts'

const LISTED = { text: TEXT_FONTS, code: CODE_FONTS }

/** A theme’s font as a style sheet names it; the usual one stands in for letters that it lacks. */
export function familiesOf(value: FontValue, kind: FontKind): string {
  const usual = LISTED[kind][0]?.stack ?? ''
  const font = fontPick(value, kind)
  if (!font) return usual
  if (typeof font !== 'string') return `"${font.family}", ${usual}`
  return LISTED[kind].find(({ id }) => id === font)?.stack ?? usual
}

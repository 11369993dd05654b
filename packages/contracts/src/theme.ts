import type { FontValue } from './fonts.ts'
import { isRecord } from './is-record.ts'

/** The colours that a theme sets on the screens: background, text, and the three signals. */
export const COLOUR_KEYS = ['ground', 'ink', 'on', 'waiting', 'failed'] as const
export type ColourKey = (typeof COLOUR_KEYS)[number]

/** The kinds of word in code that have a colour of their own. */
export const CODE_PARTS = ['keyword', 'string', 'number', 'function', 'type', 'comment'] as const
export type CodePart = (typeof CODE_PARTS)[number]

/** Each is "#rrggbb"; a key without a colour of its own is absent. */
export type ThemeColours = Partial<Record<ColourKey, string>> & {
  code: Partial<Record<CodePart, string>>
}

export const LOOKS = ['dark', 'light', 'mac'] as const
export type Look = (typeof LOOKS)[number]

export const TEXT_SIZES = [12, 13, 14] as const
export type TextSize = (typeof TEXT_SIZES)[number]

/** The product’s own theme, or the id of an editor’s theme. */
export type ThemeSource = 'tessary' | { shiki: string }

/** How the window looks, on every device of the person’s. */
export interface Theme {
  id: string
  name: string
  /** What it was copied from. */
  from: ThemeSource
  look: Look
  text: { font: FontValue; size: TextSize }
  code: { font: FontValue }
  colours: ThemeColours
  /** The parts in which it differs from its source: "text-font", "ground", "code-keyword". */
  changed: string[]
  /** The product’s own, which never changes. */
  fixed?: true
}

/** How a theme is set before anybody chooses. */
export const DEFAULT_TYPE = {
  text: { font: 'sf', size: 13 },
  code: { font: 'sfmono' },
} as const satisfies Pick<Theme, 'text' | 'code'>

/**
 * The Tessary’s own theme. It follows the computer between light and dark, so it has no ground and
 * ink of its own, and its colours read as well on white as on black.
 */
export const TESSARY_THEME: Theme = {
  id: 'tessary',
  name: 'The Tessary',
  from: 'tessary',
  look: 'mac',
  ...DEFAULT_TYPE,
  colours: {
    on: '#228f4f',
    waiting: '#a27526',
    failed: '#d54e65',
    code: {
      keyword: '#ac57d7',
      string: '#218e58',
      number: '#b16d2a',
      function: '#417dd2',
      type: '#228993',
      comment: '#777d8b',
    },
  },
  changed: [],
  fixed: true,
}

/** What a screen needs of a theme. */
export type DrawnTheme = Pick<Theme, 'from' | 'look' | 'colours' | 'text' | 'code'>

/** Whether a value from elsewhere can be drawn as a theme. */
export function isTheme(value: unknown): value is DrawnTheme {
  if (!isRecord(value)) return false
  const { from, look, colours, text, code } = value
  return (
    (from === 'tessary' || (isRecord(from) && typeof from.shiki === 'string')) &&
    LOOKS.some((one) => one === look) &&
    isRecord(colours) &&
    isRecord(colours.code) &&
    isRecord(text) &&
    isFont(text.font) &&
    typeof text.size === 'number' &&
    isRecord(code) &&
    isFont(code.font)
  )
}

function isFont(value: unknown) {
  return typeof value === 'string' || (isRecord(value) && typeof value.family === 'string')
}

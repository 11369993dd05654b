import { lineCounter } from '#packages/contracts'
import { cssPlace, declarationsIn, sheetOf } from './sheets.ts'
import type { Source } from './source.ts'

/*
 * Components take their colours from the design’s tokens alone, so that changing a token changes
 * them everywhere.
 */

const HEX = '#(?:[\\da-f]{3,4}|[\\da-f]{6}|[\\da-f]{8})'
const SIDES = ['', '-top', '-right', '-bottom', '-left']

const COLOUR_PROP = new Set([
  ...SIDES.flatMap((side) => [`border${side}`, `border${side}-color`]),
  ...['color', 'background', 'background-color', 'outline', 'outline-color', 'fill', 'stroke'],
  ...['box-shadow', 'text-shadow', 'text-decoration-color', 'caret-color', 'accent-color'],
  ...['column-rule', 'column-rule-color'],
])

const COLOUR_WORDS =
  'white black red green blue yellow orange purple pink gray grey brown navy teal maroon olive silver gold beige ivory tan cyan magenta lime indigo violet coral salmon crimson khaki lavender turquoise'

const COLOUR = new RegExp(`${HEX}\\b|\\b(?:rgba?|hsla?|oklch|oklab|lab|lch|hwb|color)\\(`, 'i')
const COLOUR_WORD = new RegExp(
  `(?:^|[\\s,(])(?:${COLOUR_WORDS.replaceAll(' ', '|')})(?=$|[\\s,;)!])`,
  'i',
)
/** With what stands in for a missing one, which may hold colours: `var(--ink, rgb(0 0 0))`. */
const TOKEN = /\bvar\((?:[^()]|\((?:[^()]|\([^()]*\))*\))*\)/gi

export function rawColoursInCss({ path, text }: Source): string[] {
  return declarationsIn(sheetOf(text)).flatMap((declaration) => {
    const { prop, value } = declaration
    const own = value.replace(TOKEN, '')
    const isColourWord = COLOUR_PROP.has(prop.toLowerCase()) && COLOUR_WORD.test(own)
    if (prop.startsWith('--') || !(isColourWord || COLOUR.test(own))) return []
    return [problem(cssPlace(path, declaration), `${prop}: ${value.replace(/\s+/g, ' ').trim()}`)]
  })
}

const WHOLE_STRING = new RegExp(
  `(["'\`])\\s*(${HEX}|(?:rgba?|hsla?|oklch)\\([^)"'\`]*\\))\\s*\\1`,
  'gi',
)

export function rawColoursInCode({ path, code }: Source): string[] {
  const lineAt = lineCounter(code)
  return [...code.matchAll(WHOLE_STRING)].map(({ index, 2: colour }) =>
    problem(`${path}:${lineAt(index)}`, colour ?? ''),
  )
}

function problem(place: string, colour: string) {
  return `${place}: ${colour} is a raw colour; components use the colours file only (var(--…)).`
}

import { BLUE_SAYS, colourSays, colourValues, isColourName, withoutReferences } from './colours.ts'
import { all, type LookRule, PULSE_SAYS } from './look-rule.ts'

const PAINTS = /color|background|border|outline|shadow|fill|stroke|^--/i
const MOVES = /^(?:animation|transition)/i
const WORD = /(?<![\w-])[a-z]+(?![\w-])/gi

/** What breaks the kit’s look in a style sheet. */
export const CSS_RULES: LookRule[] = [
  (css) =>
    all(css, /(?<![\w-])--(?:accent|blue)(?![A-Za-z\d_])[\w-]*/g, ([name]) => [
      `blue (${name}): ${BLUE_SAYS}.`,
    ]),
  (css) =>
    all(css, /@keyframes\s+([\w-]+)/g, ([, name]) => [
      `a motion of its own (@keyframes ${name}): ${PULSE_SAYS}.`,
    ]),
  (css) =>
    all(css, /(?<![\w-])([\w-]+)\s*:\s*([^;{}]*)(\{?)/g, ([, property = '', value = '', opens]) => {
      // "a:hover #added {" is a selector.
      if (opens || MOVES.test(property)) return []
      return coloursIn(property, value).map((colour) => colourSays(property, colour, 'of its own'))
    }),
]

function coloursIn(property: string, value: string) {
  const words = PAINTS.test(property) ? withoutReferences(value).match(WORD) : []
  return [...colourValues(value), ...(words ?? []).filter(isColourName)]
}

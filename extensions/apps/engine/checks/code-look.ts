import { BLUE_SAYS, colourSays, colourValues, isColourName } from './colours.ts'
import { all, type LookRule, PULSE_SAYS } from './look-rule.ts'
import { handDrawnMarks } from './marks.ts'
import { wordsOnScreen } from './words-on-screen.ts'

/** Classes of the kit that stand for a piece of it. */
const CLASS_PIECES = new Map([
  ['k-field', 'Field'],
  ['k-btn', 'Btn'],
  ['k-pill', 'Pill'],
  ['k-pulse', 'Pulse'],
  ['k-tabs', 'Tabs'],
])

/** Where the name of a colour is one. */
const PAINTS =
  /^(?:color|background|backgroundColor|boxShadow|fill|stroke|stopColor|caretColor|accentColor|(?:border|outline).*)$/

const QUOTED = /\\.|(["'`])((?:\\.|(?!\1)[^\\\n])*)\1/g
const GIVEN_TO = /([\w$-]+)\s*[:=]\s*\{?/g

/** What breaks the kit’s look in the code of a screen. */
export const CODE_RULES: LookRule[] = [
  (code) =>
    all(code, /\bclassName=\{?\s*(["'`])((?:(?!\1).)*)\1/gs, ([, , classes = '']) =>
      classes.split(/\s+/).flatMap((name) => {
        const piece = CLASS_PIECES.get(name)
        if (!piece) return []
        return `the kit’s ${name} drawn by its class: use <${piece}> from @tessary/ui, not the class.`
      }),
    ),
  writtenColours,
  (code) => all(code, /--(?:accent|blue)[\w-]*/g, ([name]) => [`blue (${name}): ${BLUE_SAYS}.`]),
  (code) =>
    all(code, /\b(?:(?:[A-Z]\w*)?Spinner|spinner|[Ll]oader)\b/g, ([word]) => [
      `a spinner of its own (${word}): ${PULSE_SAYS}.`,
    ]),
  wordsOnScreen,
  handDrawnMarks,
]

function writtenColours(code: string) {
  const inStyle = styleFinder(code)
  return all(code, QUOTED, ({ index, 2: text = '' }) => {
    const name = isColourName(text.trim()) ? [text.trim()] : []
    const values = colourValues(text)
    if (values.length + name.length === 0) return []

    const before = code.slice(Math.max(0, index - 40), index)
    const property = [...before.matchAll(GIVEN_TO)].at(-1)?.[1] ?? 'color'
    const colours = PAINTS.test(property) ? [...values, ...name] : values
    const where = inStyle(index) ? 'in style={{ }}' : 'in its code'
    return colours.map((colour) => colourSays(property, colour, where))
  })
}

/** Tells whether a place lies in an inline style. Places must come in order. */
function styleFinder(code: string) {
  let start = code.indexOf('style={{')
  let end = start < 0 ? -1 : code.indexOf('}}', start)
  return (at: number) => {
    while (end >= 0 && end < at) {
      start = code.indexOf('style={{', end)
      end = start < 0 ? -1 : code.indexOf('}}', start)
    }
    return end >= 0 && start < at
  }
}

import { hexOf, luminance, mix, ratioOf } from './colours.ts'
import { labelOf } from './token-kinds.ts'
import { readVars } from './tokens.ts'

/** What words need against what they stand on: https://www.w3.org/TR/WCAG22/#contrast-minimum */
const AA = 4.5

/** Words, and what they stand on. */
const PAIRS = [
  ['--ink', '--paper'],
  ['--on-primary', '--primary'],
  ['--ink-soft', '--surface'],
] as const

type Theme = 'light' | 'dark'

export interface ContrastProblem {
  /** Names of variables, such as "--ink". */
  fg: string
  bg: string
  theme: Theme
  ratio: number
  /** The problem in words. */
  line: string
  /** What one press sets right. */
  fix: { label: string; name: string; theme: Theme; value: string }
}

/** Words of a design’s tokens that are hard to read, each with the smaller change that mends it. */
export function contrastProblems(css: string): ContrastProblem[] {
  const tokens = readVars(css)
  return (['light', 'dark'] as const).flatMap((theme) =>
    PAIRS.flatMap(([fg, bg]) => {
      const [words, ground] = [fg, bg].map((name) => {
        const token = tokens.find((token) => token.name === name)
        return hexOf((theme === 'dark' && token?.dark) || token?.light || '')
      })
      if (!words || !ground) return []
      const exact = ratioOf(words, ground)
      if (exact >= AA) return []

      // Cut, not rounded: 4.48 must not read as the 4.5 that it misses.
      const ratio = Math.floor(exact * 10) / 10
      const [ofWords, ofGround] = [readableMix(words, ground), readableMix(ground, words)]
      // Words are what one expects to change, unless the ground needs clearly less.
      const [name, move] = ofWords.share <= ofGround.share + 0.04 ? [fg, ofWords] : [bg, ofGround]
      const label = `${move.lighter ? 'Lighten' : 'Darken'} ${labelOf(name)}`
      return [
        {
          fg,
          bg,
          theme,
          ratio,
          line: `${labelOf(fg)} on ${labelOf(bg)} is ${ratio.toFixed(1)}:1 in ${theme}, under AA`,
          fix: { label, name, theme, value: move.value },
        },
      ]
    }),
  )
}

/** The nearest shade of a colour that can be read with another, and its share of the way there. */
function readableMix(colour: string, other: string) {
  for (let percent = 1; percent < 100; percent++) {
    const share = percent / 100
    for (const to of [255, 0] as const) {
      const value = mix(colour, share, to)
      if (ratioOf(value, other) >= AA) return { value, share, lighter: to === 255 }
    }
  }
  // Against any colour, white or black has 4.58 at least.
  const lighter = luminance(other) <= 0.18
  return { value: lighter ? '#ffffff' : '#000000', share: 1, lighter }
}

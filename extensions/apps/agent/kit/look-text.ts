import { classesIn, fontIn, marksIn, tokensIn } from './in-source.ts'
import { CLASSES, MARK_SAYS, PIECES, TOKENS } from './look-tables.ts'
import { block, inCode, listOf, part } from './markdown.ts'
import { SCREEN_WORDS } from './screen-words.ts'
import { LOOK_SOURCE, MARKS_SOURCE } from './sources.ts'

/** How a screen looks like the window it is drawn in. */
export function lookText(windowCss: string, kitCss: string, marksSource: string): string {
  return [
    'It is drawn inside the engine’s window, and looks like it only through what the window has: the kit’s tokens, pieces and marks. It has nothing of its own: no colour, no motion, no piece, no mark.',
    part(`The tokens (${LOOK_SOURCE})`, ...tokensText(windowCss)),
    part('The kit’s pieces: import them from `@tessary/ui`', ...piecesText(kitCss)),
    part(`Marks (${MARKS_SOURCE})`, ...marksText(marksSource)),
    part('Words and states', wordsText()),
    '`read_back` reads its look too. It says “Look: fine.”, or a line for each colour, blue, motion, word and hand-drawn mark to mend.',
    'One row of a tally, drawn so:',
    block('tsx', TALLY_ROW),
    block('css', TALLY_CSS),
  ].join('\n\n')
}

function tokensText(css: string): string[] {
  const defined = tokensIn(css)
  const font = fontIn(css)
  return [
    'The person’s theme and the dark and light looks set these. A screen drawn with them follows; a colour written out breaks the theme.',
    listOf(
      Object.entries(TOKENS)
        .filter(([token]) => defined.includes(token))
        .map(([token, use]) => `\`var(${token})\`: ${use}`),
    ),
    listOf([
      'Colours come only through these tokens: never a colour’s value (hex, rgb, hsl or its name) in its stylesheets or its code.',
      'No blue anywhere. Colour only where it means something: `--ok` on or done, `--ask` waiting, `--rose` failed, `--gold` verified.',
      'The main press is the ink (`Btn` of kind go). Its own boxes stand on `--card` with an edge of `--hair-2`.',
      `One type family, the window’s${font ? ` (${font})` : ''}: never set a font family, but \`--mono\` for code.`,
      'Words are 13px, labels 11px, a title 15px at weight 600.',
      'Spacing goes in steps of 4, 6, 8, 12, 16 or 24px. A row’s corners are `--r-row`, a card’s `--r-card`.',
      'Its own classes begin with its id.',
    ]),
  ]
}

function piecesText(css: string): string[] {
  const classes = classesIn(css)
  return [
    'The window shares the kit’s pieces with its screen. Import them, and it looks and changes with the kit; never draw one again in markup or a stylesheet of its own. Their props stand in “What it imports of The Tessary”.',
    listOf(PIECES.map(({ name, what, sample }) => `\`${name}\`: ${what}.\n  ${inCode(sample)}`)),
    'One look has no piece and is drawn by its class, from the kit’s stylesheet. A piece’s own classes (`k-field`, `k-btn`, `k-pill`) are never used: import the piece.',
    listOf(
      Object.entries(CLASSES)
        .filter(([name]) => classes.includes(name))
        .map(([name, what]) => `\`${name}\`: ${what}`),
    ),
  ]
}

function marksText(source: string): string[] {
  const names = marksIn(source)
  const inCapitals = names.filter((name) => name !== name.toLowerCase())
  const marks = names.map((name) => `${name.toLowerCase()} (${MARK_SAYS[name]})`)
  return [
    `Its own mark is its logo. The engine draws it on the rail and at its head; on its screen the kit’s \`Glyph\` does, at 16 pixels. The kit’s own marks are drawn by name through \`Mark\`: \`<Mark mark={MARKS.general} />\`. They are: ${marks.join(', ')}. In code these are written in capitals: ${inCapitals.join(', ')}.`,
    'Never draw a mark another way: no svg of its own, no strokes, no colours, no set of icons. Where a person is behind an item, show their picture, never a mark or initials.',
  ]
}

function wordsText(): string {
  const words = SCREEN_WORDS.map(({ word, say }) => `${word} (say ${say})`)
  return listOf([
    'Simple English, short words, and the person’s own words for their things.',
    `Never on screen: ${words.join('; ')}.`,
    'A price is dollars with two places, never cents. Never show a number, a limit or a timer that you made up.',
    'Loading and working are shown by the kit’s pulse beside words that say what it does: never a spinner, keyframes, or a still loading text of its own.',
    'A failure is its line in a `Pill` of tone bad.',
  ])
}

const TALLY_ROW = `<div className="tally-row">
  <span>{shop.name}</span>
  <span className="tally-count">{shop.orders}</span>
  <Btn kind="go sm" onClick={() => addOrder(shop.id)}>Add one</Btn>
</div>`

const TALLY_CSS = `.tally-row {
  display: flex;
  align-items: center;
  gap: 8px;
  padding: 8px 12px;
  border: 1px solid var(--hair-2);
  border-radius: var(--r-row);
  background: var(--card);
}

.tally-count {
  margin-left: auto;
  color: var(--ink-3);
}`

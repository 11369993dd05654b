/** Each is looked for at the name’s start or behind a hyphen. */
const POINTING = 'arrow|chevron|caret|triangle|angle|corner|move|navigation|next|previous|skip'
const WAY = 'left|right|back|forward|start|end'
const ONE_WAY = [
  'back|forward|undo|redo|reply|send|exit|enter|backspace|indent|outdent',
  'log-in|log-out|login|logout|sign-in|sign-out|external-link',
  'align-left|align-right|first-page|last-page|trending-up|trending-down',
].join('|')

const MIRRORED = [
  new RegExp(`(?:^|-)(?:${POINTING}).*-(?:${WAY})(?:-|$)`),
  /(?:^|-)(?:arrow|chevron|caret)-(?:left|right)/,
  new RegExp(`(?:^|-)(?:${ONE_WAY})(?:-|$)`),
]

/** Whether an icon points the way, and so turns round on a page that reads right to left. */
export function mirrors(ref: string): boolean {
  const name = ref.slice(ref.indexOf('/') + 1)
  return MIRRORED.some((pattern) => pattern.test(name))
}

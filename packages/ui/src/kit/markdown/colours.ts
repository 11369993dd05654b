import type { GrammarState, HighlighterCore, ThemeRegistration } from 'shiki/core'
import type { CodePart } from '#packages/contracts'
import { grammarOf } from './languages.ts'
import { once } from './once.ts'

/** A line of code in pieces; `colour` is one for CSS, absent where the ink is. */
export type CodeLine = readonly { text: string; colour?: string }[]

/** Colours code that may still be growing: lines that it had before are the same ones. */
export type Colouring = (code: string) => CodeLine[]

/** What is longer stands plain: colouring would hold up the window. */
const MOST_LETTERS = 200_000
const LONGEST_LINE = 2000

/** Loads what it takes to colour a language; nothing for one that isn’t known. */
export async function loadColouring(language: string): Promise<Colouring | undefined> {
  const load = grammarOf(language)
  if (!load) return undefined
  const [highlighter, { default: grammars }] = await Promise.all([loadHighlighter(), load()])
  await highlighter.loadLanguage(grammars)
  const lang = grammars.at(-1)?.name
  return lang === undefined ? undefined : colouring(highlighter, lang)
}

function colouring(highlighter: HighlighterCore, lang: string): Colouring {
  /** The lines that are whole, and what the next begins in: a comment, a string. */
  let whole: { code: string; lines: CodeLine[]; state?: GrammarState } = { code: '', lines: [] }

  function read(code: string) {
    const { state: grammarState } = whole
    const tokens = highlighter.codeToTokensBase(code, {
      lang,
      theme: THEME.name,
      tokenizeMaxLineLength: LONGEST_LINE,
      // It would give up on the first line, where a grammar is made ready, and colour all others as that.
      tokenizeTimeLimit: 0,
      ...(grammarState && { grammarState }),
    })
    return {
      lines: tokens.map((line) =>
        line.map(({ content, color }) => ({ text: content, colour: color })),
      ),
      state: highlighter.getLastGrammarState(tokens),
    }
  }

  return (code) => {
    if (code.length > MOST_LETTERS) return [[{ text: code }]]
    if (!code.startsWith(whole.code)) whole = { code: '', lines: [] }
    const end = code.lastIndexOf('\n') + 1
    if (end > whole.code.length) {
      const { lines, state } = read(code.slice(whole.code.length, end - 1))
      whole = { code: code.slice(0, end), lines: [...whole.lines, ...lines], state }
    }
    return [...whole.lines, ...read(code.slice(end)).lines]
  }
}

const colour = (part: CodePart) => ({ foreground: `var(--code-${part})` })

/** The parts that a theme colours, by what a grammar calls them. */
const THEME = {
  name: 'window',
  fg: 'inherit',
  bg: 'transparent',
  settings: [
    { scope: ['keyword', 'storage', 'markup.heading'], settings: colour('keyword') },
    { scope: ['keyword.operator', 'punctuation'], settings: { foreground: 'inherit' } },
    {
      scope: [
        'keyword.operator.new',
        'keyword.operator.expression',
        'keyword.operator.logical.python',
      ],
      settings: colour('keyword'),
    },
    {
      scope: ['string', 'markup.inline.raw', 'punctuation.definition.string'],
      settings: colour('string'),
    },
    { scope: ['constant', 'variable.other.constant.property'], settings: colour('number') },
    { scope: ['entity.name.function', 'support.function'], settings: colour('function') },
    {
      scope: [
        'entity.name.type',
        'entity.name.class',
        'entity.name.tag',
        'entity.other',
        'support.type',
        'support.class',
      ],
      settings: colour('type'),
    },
    { scope: ['comment', 'punctuation.definition.comment'], settings: colour('comment') },
    { scope: 'markup.inserted', settings: { foreground: 'var(--ok)' } },
    { scope: 'markup.deleted', settings: { foreground: 'var(--rose)' } },
  ],
} satisfies ThemeRegistration

/** One for the page: grammars are kept in it. */
const loadHighlighter = once(async () => {
  const [{ createHighlighterCore }, { createJavaScriptRegexEngine }] = await Promise.all([
    import('shiki/core'),
    import('shiki/engine/javascript'),
  ])
  const engine = createJavaScriptRegexEngine({ forgiving: true })
  return createHighlighterCore({ themes: [THEME], engine })
})

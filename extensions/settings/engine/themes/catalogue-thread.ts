/* Posts what the catalogue keeps of each theme that comes with the code highlighter. */
import { parentPort } from 'node:worker_threads'
import { createHighlighterCore } from 'shiki/core'
import { createJavaScriptRegexEngine } from 'shiki/engine/javascript'
import typescript from 'shiki/langs/typescript.mjs'
import { bundledThemesInfo } from 'shiki/themes'
import type { CodePart, ColourKey, ThemeColours } from '#packages/contracts'
import type { CatalogueTheme } from '../types.ts'
import { sixDigits } from './colours.ts'

const SAMPLE = "export function grow(size: Size) { return size * 42 + 'px' } // larger"

/** The word of the sample that shows the colour of each part. */
const WORDS: Record<CodePart, string> = {
  keyword: 'return',
  string: 'px',
  number: '42',
  function: 'grow',
  type: 'Size',
  comment: 'larger',
}

/**
 * Without a limit of time: the first line waits for the grammar, and what comes after the usual half
 * second would have the colour of plain text.
 */
const READING = { lang: 'typescript', tokenizeTimeLimit: 0 }

parentPort?.postMessage(await readShiki())

async function readShiki(): Promise<CatalogueTheme[]> {
  const highlighter = await createHighlighterCore({
    themes: bundledThemesInfo.map((theme) => theme.import()),
    langs: [typescript],
    engine: createJavaScriptRegexEngine(),
  })
  return bundledThemesInfo.map(({ id, displayName, type }) => {
    const { bg, fg, colors = {} } = highlighter.getTheme(id)
    const [tokens = []] = highlighter.codeToTokens(SAMPLE, { ...READING, theme: id }).tokens
    const colourOf = (word: string) => tokens.find(({ content }) => content.includes(word))?.color
    const own: Record<ColourKey, string | undefined> = {
      ground: bg,
      ink: fg,
      on: colors['terminal.ansiGreen'],
      waiting: colors['terminal.ansiYellow'],
      failed: colors['terminal.ansiRed'],
    }
    const code = Object.entries(WORDS).map(([part, word]) => [part, colourOf(word)] as const)
    const colours: ThemeColours = { ...plain(Object.entries(own)), code: plain(code) }
    return { id, name: displayName, look: type, colours }
  })
}

/** Those that are full colours: one that lets its ground shine through isn’t a theme’s. */
function plain(colours: (readonly [string, string | undefined])[]): Record<string, string> {
  return Object.fromEntries(
    colours.flatMap(([name, colour]) => {
      const full = colour && sixDigits(colour)
      return full ? [[name, full]] : []
    }),
  )
}

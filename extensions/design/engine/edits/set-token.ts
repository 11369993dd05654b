import { join } from 'node:path'
import { badInput, present, TessaryError } from '#packages/contracts'
import { lint } from '../checks/lint.ts'
import { textIn, writeChanged } from '../folder/write-changed.ts'
import { writeFonts } from '../fonts/write-fonts.ts'
import { labelOf } from '../system/token-kinds.ts'
import { readVars, setVar } from '../system/tokens.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { keepEdit, mayEdit } from './edit.ts'

export const TOKENS = 'src/tokens.css'

export interface TokenValues {
  light?: string
  dark?: string
}

/** Gives a colour, size or type of the design another value. `name` may lack its "--". */
export function setToken(
  given: DesignProject,
  name: string,
  { light, dark }: TokenValues,
): VersionRow {
  const project = mayEdit(given)
  const token = name.startsWith('--') ? name : `--${name}`
  const label = labelOf(token)
  const values = present({ light: cleaned(light), dark: cleaned(dark) })
  const texts = Object.values(values)
  if (texts.length === 0 || texts.includes('')) throw badInput(`${label} needs a value.`)

  const version = keepEdit(project, [], (dir) => {
    writeTokens(dir, (css) => withToken(css, token, values))
    // A type names its family.
    writeFonts(dir)
    return { files: [TOKENS], line: tokenLine(label, values) }
  })
  if (!version) throw new TessaryError(`${label} is that already.`, { status: 409 })
  return version
}

/** Changes the sheet of tokens; one that breaks the design’s rules is refused. */
export function writeTokens(dir: string, change: (css: string) => string) {
  const file = join(dir, TOKENS)
  writeChanged(file, change(textIn(file) ?? ''))
  const [problem] = lint(dir, [TOKENS])
  if (problem) throw badInput(problem)
}

function cleaned(value?: string) {
  return value?.replace(/[;{}]/g, '').trim()
}

/** What isn’t closed in a value, such as a bracket, would take in whatever follows it. */
function withToken(css: string, name: string, values: TokenValues) {
  const next = setVar(css, name, values)
  const token = readVars(next).find((read) => read.name === name)
  for (const [theme, value] of Object.entries(values)) {
    if (token?.[theme as keyof TokenValues] !== value) {
      throw badInput(`${labelOf(name)} can’t be “${value}”.`)
    }
  }
  return next
}

function tokenLine(label: string, { light, dark }: TokenValues) {
  if (dark === undefined) return `${label} is ${light} now`
  if (light === undefined) return `${label} is ${dark} in dark now`
  return `${label} is ${light} (light) and ${dark} (dark) now`
}

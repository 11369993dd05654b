import { present } from '#packages/contracts'
import { familiesIn } from '../../fonts/used-families.ts'
import { contrast, hexOf, levelOf, rampOf } from '../../system/colours.ts'
import { fontOf, isColour, isRadius, isSpace, isType, labelOf } from '../../system/token-kinds.ts'
import type { TokenVar } from '../../system/tokens.ts'
import type { FontFamily } from '../../types/folder.ts'
import type { ColourEntry, TokenEntry, TypeEntry } from '../../types/system-view.ts'
import type { Usage } from './usage.ts'

const WHITE = '#ffffff'
const BLACK = '#000000'

export function coloursIn(tokens: readonly TokenVar[], { count, on }: Usage): ColourEntry[] {
  return tokens.filter(isColour).map((token) => {
    const { name, about, light: value, dark } = token
    const light = hexOf(value) ?? value
    return present<ColourEntry>({
      name,
      label: labelOf(name),
      about,
      light,
      dark: dark && hexOf(dark),
      uses: count.get(name) ?? 0,
      screens: on.get(name)?.size ?? 0,
      contrast: name.startsWith('--on-') ? undefined : contrastOf(token, tokens),
      ramp: rampOf(light),
    })
  })
}

/** A colour against the text that stands on it, in each theme. */
function contrastOf({ name, light, dark }: TokenVar, tokens: readonly TokenVar[]) {
  const on = tokens.find((token) => token.name === `--on-${name.slice(2)}`)
  const ratioIn = (theme: 'light' | 'dark', value = '') => {
    const ground = hexOf(value)
    if (!ground) return undefined
    return contrast(ground, colourIn(theme, on) ?? textOn(ground, theme, tokens))
  }
  const inLight = ratioIn('light', light) ?? 1
  const inDark = ratioIn('dark', dark)
  const level = levelOf(Math.min(inLight, inDark ?? inLight))
  return present({ light: inLight, dark: inDark, level, on: on && labelOf(on.name) })
}

/** The design’s own light or dark text, whichever reads better there: the two change places in dark. */
function textOn(ground: string, theme: 'light' | 'dark', tokens: readonly TokenVar[]) {
  const isWhite = contrast(ground, WHITE) > contrast(ground, BLACK)
  const name = isWhite === (theme === 'light') ? '--paper' : '--ink'
  const token = tokens.find((each) => each.name === name)
  return colourIn(theme, token) ?? (isWhite ? WHITE : BLACK)
}

/** What has no dark value keeps its light one in dark. */
function colourIn(theme: 'light' | 'dark', token?: TokenVar) {
  return hexOf((theme === 'dark' && token?.dark) || token?.light || '')
}

export function typeIn(
  tokens: readonly TokenVar[],
  { count }: Usage,
  families: readonly FontFamily[],
): TypeEntry[] {
  return tokens.filter(isType).map(({ name, light: value }) => {
    const names = familiesIn(value)
    const [first = ''] = names
    const family = families.find((each) => each.family.toLowerCase() === first.toLowerCase())
    const css = names.map((each) => (/^[\w-]+$/.test(each) ? each : JSON.stringify(each)))
    return present<TypeEntry>({
      name,
      label: labelOf(name),
      value,
      ...fontOf(value),
      uses: count.get(name) ?? 0,
      css: css.join(', ') || 'system-ui, sans-serif',
      family: family?.family,
    })
  })
}

export function radiiIn(tokens: readonly TokenVar[], usage: Usage): TokenEntry[] {
  return tokens.filter(isRadius).map((token) => tokenEntry(token, usage))
}

export function spacingIn(tokens: readonly TokenVar[], usage: Usage): TokenEntry[] {
  return tokens.filter(isSpace).map((token) => tokenEntry(token, usage))
}

function tokenEntry({ name, light: value, dark }: TokenVar, { count }: Usage): TokenEntry {
  const own = dark === value ? undefined : dark
  return present({ name, label: labelOf(name), value, dark: own, uses: count.get(name) ?? 0 })
}

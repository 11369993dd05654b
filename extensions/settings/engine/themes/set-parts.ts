import {
  badInput,
  DEFAULT_TYPE,
  type FontValue,
  fontHere,
  fontPick,
  openFont,
  TEXT_SIZES,
  type Theme,
} from '#packages/contracts'
import { fontsOf } from '../fonts/fonts.ts'
import type { CatalogueTheme } from '../types.ts'
import { catalogue, sourceOf } from './catalogue.ts'
import { isColour, lookOf } from './colours.ts'
import { changedOf, colourOf, type ThemePart, withColour } from './parts.ts'
import { change } from './stored.ts'
import { own } from './themes.ts'

/** A part of a theme and what it is to be: null puts the usual type or the source’s colour back. */
export type AskedPart = [part: ThemePart, value: unknown]

/** Answers the theme as it was right before. A colour set to undefined is taken out. */
export async function setParts(id: string, asked: AskedPart[], name?: string): Promise<Theme> {
  const all = await catalogue()
  const before = own(id)
  const source = sourceOf(before, all)
  const after = asked.reduce((theme, part) => withPart(theme, part, source), before)
  const next = settled({ ...after, name: name ?? before.name }, source)
  change((themes) => themes.map((theme) => (theme.id === id ? next : theme)))

  const set = new Set(asked.map(([part]) => part))
  if (set.has('text-font')) await getMissing(next.text.font)
  if (set.has('code-font')) await getMissing(next.code.font)
  return before
}

/** With its look and its list of changes worked out again. */
export function settled(theme: Theme, source: CatalogueTheme | undefined): Theme {
  return {
    ...theme,
    look: lookOf(theme.colours, source?.look ?? theme.look),
    changed: changedOf(theme, source?.colours ?? { code: {} }),
  }
}

function withPart(
  theme: Theme,
  [part, value]: AskedPart,
  source: CatalogueTheme | undefined,
): Theme {
  const { text, code, colours } = theme
  switch (part) {
    case 'text-font': {
      const font = value === null ? DEFAULT_TYPE.text.font : fontPick(value, 'text')
      return { ...theme, text: { ...text, font: font ?? refuse('text font') } }
    }
    case 'text-size': {
      const wish = value === null ? DEFAULT_TYPE.text.size : value
      const size = TEXT_SIZES.find((size) => size === wish)
      return { ...theme, text: { ...text, size: size ?? refuse('text size (12, 13 or 14)') } }
    }
    case 'code-font': {
      const font = value === null ? DEFAULT_TYPE.code.font : fontPick(value, 'code')
      return { ...theme, code: { ...code, font: font ?? refuse('code font') } }
    }
    default: {
      const colour = value === null ? source && colourOf(source.colours, part) : value
      if (colour !== undefined && !isColour(colour)) return refuse('colour (#rrggbb)')
      return { ...theme, colours: withColour(colours, part, colour) }
    }
  }
}

function refuse(what: string): never {
  throw badInput(`That is not a ${what} a theme can take.`)
}

/** An open font that a theme names is got at once. */
async function getMissing(font: FontValue) {
  const shelf = fontsOf()
  const open = openFont(typeof font === 'string' ? font : font.family)
  if (open && !fontHere(font, await shelf.here())) shelf.get(open.id)
}

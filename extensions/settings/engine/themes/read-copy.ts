import {
  CODE_PARTS,
  COLOUR_KEYS,
  DEFAULT_TYPE,
  fontPick,
  isRecord,
  type Look,
  TESSARY_THEME,
  TEXT_SIZES,
  type Theme,
  type ThemeSource,
} from '#packages/contracts'
import { isColour, lookOf } from './colours.ts'

/** A phone’s copy as a theme, as much of it as a theme can take. */
export function readCopy(value: unknown): Theme | undefined {
  if (!isRecord(value)) return undefined
  const { id, name, look } = value
  const from = readSource(value.from)
  if (typeof id !== 'string' || !id || id === TESSARY_THEME.id) return undefined
  if (typeof name !== 'string' || !from) return undefined

  const text = isRecord(value.text) ? value.text : {}
  const code = isRecord(value.code) ? value.code : {}
  const colours = isRecord(value.colours) ? value.colours : {}
  const size = TEXT_SIZES.find((size) => size === text.size)
  const read = {
    ...colourful(colours, COLOUR_KEYS),
    code: colourful(isRecord(colours.code) ? colours.code : {}, CODE_PARTS),
  }
  const base: Look = from === 'tessary' ? 'mac' : look === 'light' ? 'light' : 'dark'
  return {
    id,
    name,
    from,
    look: lookOf(read, base),
    text: {
      font: fontPick(text.font, 'text') ?? DEFAULT_TYPE.text.font,
      size: size ?? DEFAULT_TYPE.text.size,
    },
    code: { font: fontPick(code.font, 'code') ?? DEFAULT_TYPE.code.font },
    colours: read,
    changed: Array.isArray(value.changed)
      ? value.changed.filter((part) => typeof part === 'string')
      : [],
  }
}

function readSource(from: unknown): ThemeSource | undefined {
  if (from === 'tessary') return from
  return isRecord(from) && typeof from.shiki === 'string' ? { shiki: from.shiki } : undefined
}

function colourful<Key extends string>(values: Record<string, unknown>, keys: readonly Key[]) {
  const own = keys.flatMap((key) => (isColour(values[key]) ? [[key, values[key]]] : []))
  return Object.fromEntries(own) as Partial<Record<Key, string>>
}

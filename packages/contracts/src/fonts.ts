import { isRecord } from './is-record.ts'
import { OPEN_FONTS } from './open-fonts.ts'

export type FontKind = 'text' | 'code'

/** A font by its family: one installed on the computer, or one of the open fonts that it can get. */
export interface FontPick {
  family: string
  from: 'system' | 'fetched'
}

/** The id of a listed font, or a family. */
export type FontValue = string | FontPick

export interface ListedFont {
  id: string
  name: string
  /** Shown under the name. */
  line: string
  /** The font families of its style sheet. */
  stack: string
  /** It comes with macOS alone. */
  mac?: true
}

export const TEXT_FONTS: readonly ListedFont[] = [
  {
    id: 'sf',
    name: 'SF Pro',
    line: 'The system’s own, the kit’s today',
    stack: '-apple-system, "SF Pro Text", Inter, system-ui, sans-serif',
  },
  {
    id: 'rounded',
    name: 'SF Pro Rounded',
    line: 'macOS’s own, rounded',
    stack: 'ui-rounded, "SF Pro Rounded", -apple-system, system-ui, sans-serif',
    mac: true,
  },
  {
    id: 'newyork',
    name: 'New York',
    line: 'macOS’s own serif',
    stack: 'ui-serif, "New York", Georgia, serif',
    mac: true,
  },
  {
    id: 'helvetica',
    name: 'Helvetica Neue',
    line: 'macOS’s own',
    stack: '"Helvetica Neue", Helvetica, sans-serif',
    mac: true,
  },
  {
    id: 'avenir',
    name: 'Avenir Next',
    line: 'macOS’s own',
    stack: '"Avenir Next", Avenir, sans-serif',
    mac: true,
  },
  {
    id: 'charter',
    name: 'Charter',
    line: 'macOS’s own, a serif',
    stack: 'Charter, Georgia, serif',
    mac: true,
  },
]

export const CODE_FONTS: readonly ListedFont[] = [
  {
    id: 'sfmono',
    name: 'SF Mono',
    line: 'The system’s own, the kit’s today',
    stack: 'ui-monospace, "SF Mono", Menlo, monospace',
  },
  { id: 'menlo', name: 'Menlo', line: 'macOS’s own', stack: 'Menlo, monospace', mac: true },
  { id: 'monaco', name: 'Monaco', line: 'macOS’s own', stack: 'Monaco, monospace', mac: true },
  {
    id: 'courier',
    name: 'Courier New',
    line: 'macOS’s own',
    stack: '"Courier New", Courier, monospace',
    mac: true,
  },
]

/** The ids of the listed fonts. */
export const KIT_TEXT: ReadonlySet<string> = new Set(TEXT_FONTS.map(({ id }) => id))
export const KIT_CODE: ReadonlySet<string> = new Set(CODE_FONTS.map(({ id }) => id))

/** How an open font stands on this computer. */
export type OpenFontState = { id: string } & (
  | { state: 'missing' | 'here' }
  /** In bytes. */
  | { state: 'getting'; got: number; total: number }
  | { state: 'failed'; line: string }
)

/** The fonts of one computer. */
export interface FontsHere {
  system: 'mac' | 'windows' | 'linux'
  /** The installed families. */
  faces: { family: string; kind: FontKind }[]
  open: OpenFontState[]
}

/**
 * A font value from a person, a phone or a model as themes keep it; undefined when a theme can’t
 * take it. A listed font wins over one that can be got, and that over one by its family.
 */
export function fontPick(value: unknown, kind: FontKind): FontValue | undefined {
  if (typeof value === 'string') {
    if ((kind === 'text' ? KIT_TEXT : KIT_CODE).has(value)) return value
    const open = openFont(value, kind)
    return open ? { family: open.family, from: 'fetched' } : installed(value)
  }
  if (!isRecord(value) || typeof value.family !== 'string') return undefined
  if (value.from === 'system') return installed(value.family)
  const open = value.from === 'fetched' ? openFont(value.family, kind) : undefined
  return open && { family: open.family, from: 'fetched' }
}

/** Whether a font value is on the computer; without its fonts’ state it counts as here. */
export function fontHere(value: FontValue, fonts?: FontsHere): boolean {
  const isListed = typeof value === 'string' && (KIT_TEXT.has(value) || KIT_CODE.has(value))
  if (!fonts || isListed) return true
  const family = typeof value === 'string' ? value : value.family
  const open = openFont(family)
  if (open && fonts.open.some(({ id, state }) => id === open.id && state === 'here')) return true
  return fonts.faces.some((face) => isSameName(face.family, family))
}

/** The open font that a text names by its id or family. */
export function openFont(named: string, kind?: FontKind) {
  const name = spacesJoined(named)
  return OPEN_FONTS.find(
    (font) =>
      (!kind || font.kind === kind) && (isSameName(font.id, name) || isSameName(font.family, name)),
  )
}

/** Families end up in style sheets: nothing that could end a quoted name may stand in one. */
const FAMILY = /^[\p{L}\p{N}][\p{L}\p{M}\p{N} ._+-]{0,99}$/u

function installed(named: string): FontPick | undefined {
  const family = spacesJoined(named)
  return FAMILY.test(family) ? { family, from: 'system' } : undefined
}

const spacesJoined = (text: string) => text.trim().replace(/\s+/g, ' ')

const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

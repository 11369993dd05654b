import { notHereYet } from './not-here-yet.ts'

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

/** A font value as themes keep it; undefined when a theme can’t take it. */
export function fontPick(_value: unknown, _kind: FontKind): FontValue | undefined {
  return notHereYet('fontPick')
}

/** Whether a font value is on the computer; without its fonts’ state it counts as here. */
export function fontHere(_value: FontValue, _fonts?: FontsHere): boolean {
  return notHereYet('fontHere')
}

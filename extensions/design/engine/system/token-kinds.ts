import { upperFirst } from '#packages/contracts'
import { hexOf } from './colours.ts'
import type { TokenVar } from './tokens.ts'

const SYSTEM = 'the system font'

export function isColour({ light }: TokenVar): boolean {
  return hexOf(light) !== undefined
}

/** Its value is a CSS `font`. */
export function isType({ name }: TokenVar): boolean {
  return /^--(?:type|font)-/.test(name)
}

export function isRadius({ name }: TokenVar): boolean {
  return /^--(?:r|radius)(?:-|$)/.test(name)
}

export function isSpace({ name }: TokenVar): boolean {
  return /^--(?:s|space|sp)(?:-|$)/.test(name)
}

/** "--on-primary" is "On primary", "--type-body" is "Body". */
export function labelOf(name: string): string {
  const words = name
    .replace(/^--/, '')
    .replace(/^(?:type|font|text|r|radius|s|space)-/, '')
    .replaceAll('-', ' ')
  return words ? upperFirst(words) : name
}

const FONT =
  /(?:(\d{3}|bold|normal)\s+)?(?:italic\s+)?([\d.]{1,9})px(?:\s*\/\s*[\d.]+[a-z%]*)?\s+(\S.*)$/is

/** The first family of a CSS `font`, or "the system font", with its size in pixels and its weight. */
export function fontOf(value: string): { font: string; size: number; weight: number } {
  const [, weight = 'normal', size = '16', families = value] = FONT.exec(value) ?? []
  const first = (families.split(',')[0] ?? '').replace(/["']/g, '').trim()
  return {
    font: /^(?:-apple-system|system-ui|blinkmacsystemfont)$/i.test(first) ? SYSTEM : first,
    size: Number(size),
    weight: Number({ bold: 700, normal: 400 }[weight.toLowerCase()] ?? weight),
  }
}

/** A design’s fonts in one line: "Inter and the system font". */
export function typeLine(fonts: readonly string[]): string {
  const families = [...new Set(fonts)].filter((font) => font !== SYSTEM)
  const all = fonts.includes(SYSTEM) ? [...families, SYSTEM] : families
  const last = all.pop()
  if (last === undefined) return 'No type yet'
  if (all.length > 0) return `${all.join(', ')} and ${last}`
  return last === SYSTEM ? 'The system font' : last
}

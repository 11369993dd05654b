import { fontNames } from '#packages/os'
import { weightOfWords } from './font-name.ts'
import { tablesOf } from './font-tables.ts'

export interface FaceReading {
  family: string
  /** "400", or "100 900" for a variable font. */
  weight: string
  style: 'normal' | 'italic'
}

/** What a font file says of itself; undefined when it can’t be read. */
export function readFont(bytes: Uint8Array): FaceReading | undefined {
  try {
    const tables = tablesOf(bytes)
    const table = tables.get('name')
    if (!table) return undefined
    const names = fontNames(table, USED)
    const family =
      names.get(TYPOGRAPHIC_FAMILY)?.text || withoutStyle(names.get(FAMILY)?.text ?? '')
    if (!family) return undefined

    const { text = '' } = names.get(TYPOGRAPHIC_SUBFAMILY) ?? names.get(SUBFAMILY) ?? {}
    const words = text.toLowerCase()
    return {
      family,
      weight:
        weightRange(tables.get('fvar')) ??
        weightClass(tables.get('OS/2')) ??
        String(weightOfWords(words)),
      style: /italic|oblique/.test(words) ? 'italic' : 'normal',
    }
  } catch {
    return undefined
  }
}

/** https://learn.microsoft.com/typography/opentype/spec/name#name-ids */
const FAMILY = 1
const SUBFAMILY = 2
const TYPOGRAPHIC_FAMILY = 16
const TYPOGRAPHIC_SUBFAMILY = 17
const USED = [FAMILY, SUBFAMILY, TYPOGRAPHIC_FAMILY, TYPOGRAPHIC_SUBFAMILY]

const STYLE_AT_END =
  /\s(?:thin|hairline|(?:extra|ultra) ?light|light|regular|book|medium|(?:semi|demi|extra|ultra) ?bold|bold|black|heavy|italic)$/i

function withoutStyle(family: string) {
  return family.replace(STYLE_AT_END, '')
}

function weightClass(os2: Buffer | undefined) {
  return os2 && os2.length > 6 ? String(os2.readUInt16BE(4)) : undefined
}

/** The lowest and the highest weight of a variable font, such as "100 900". */
function weightRange(fvar: Buffer | undefined) {
  if (!fvar || fvar.length <= 16) return undefined
  const [first, count, size] = [4, 8, 10].map((at) => fvar.readUInt16BE(at)) as [
    number,
    number,
    number,
  ]
  const axes = Array.from({ length: count }, (_, index) => first + index * size)
  const axis = axes.findLast((at) => fvar.toString('latin1', at, at + 4) === 'wght')
  if (axis === undefined) return undefined
  // Both are in 65,536ths.
  return [axis + 4, axis + 12].map((at) => Math.round(fvar.readInt32BE(at) / 65_536)).join(' ')
}

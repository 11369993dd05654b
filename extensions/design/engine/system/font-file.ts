import { weightOfWords } from './font-name.ts'
import { part, tablesOf } from './font-tables.ts'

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
    const names = namesIn(table)
    const family = names.get(TYPOGRAPHIC_FAMILY) || withoutStyle(names.get(FAMILY) ?? '')
    if (!family.trim()) return undefined

    const words = (names.get(TYPOGRAPHIC_SUBFAMILY) ?? names.get(SUBFAMILY) ?? '').toLowerCase()
    return {
      family: family.trim(),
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
const USED = new Set([FAMILY, SUBFAMILY, TYPOGRAPHIC_FAMILY, TYPOGRAPHIC_SUBFAMILY])

const WINDOWS = 3
const MACINTOSH = 1
const UNICODE = 0
const ENGLISH = 1033

/** The font’s texts by their number: its English one for Windows, else the first. */
function namesIn(table: Buffer) {
  const names = new Map<number, string>()
  const settled = new Set<number>()
  const texts = table.readUInt16BE(4)
  for (let index = 0; index < table.readUInt16BE(2); index++) {
    const [platform, , language, name, length, offset] = [0, 2, 4, 6, 8, 10].map((at) =>
      table.readUInt16BE(6 + index * 12 + at),
    ) as [number, number, number, number, number, number]
    if (!USED.has(name) || ![WINDOWS, MACINTOSH, UNICODE].includes(platform)) continue
    const isEnglish = platform === WINDOWS && language === ENGLISH
    // A file may claim the same long text thousands of times.
    if (settled.has(name) || (names.has(name) && !isEnglish)) continue
    if (isEnglish) settled.add(name)

    const text = part(table, texts + offset, length)
    names.set(
      name,
      platform === MACINTOSH ? text.toString('latin1') : new TextDecoder('utf-16be').decode(text),
    )
  }
  return names
}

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

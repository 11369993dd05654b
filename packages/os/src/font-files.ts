import { closeSync, openSync, readSync } from 'node:fs'
import { type FontTable, fontNames, fontTables, OF_SIGNS, u16, u32 } from './font-tables.ts'

/*
 * Reads of a font file only what tells its family and whether it is monospaced: some hundred
 * bytes here and there.
 */

export interface Face {
  family: string
  /** Monospaced. */
  fixed: boolean
}

/** Up to `length` bytes of a file, fewer at its end; null when it can’t be read. */
export type ReadAt = (file: string, offset: number, length: number) => Buffer | null

const MOST_FONTS = 64
const MOST_NAMES = 512 * 1024
const ADVANCES = 400
const FEWEST_ADVANCES = 20

/** https://learn.microsoft.com/typography/opentype/spec/name#name-ids */
const FAMILY = 1
const TYPOGRAPHIC_FAMILY = 16

/** A collection holds several fonts; a file that isn’t a font holds none. */
export function facesOfFile(file: string, readAt: ReadAt = readFileAt): Face[] {
  return fontStarts(file, readAt).flatMap((start) => {
    const tables = fontTables((offset, length) => readAt(file, offset, length), start)
    const table = (tag: string) => tables.find((one) => one.tag === tag)
    const names = table('name')
    const family =
      names &&
      familyOfNameTable(
        readAt(file, names.offset, Math.min(names.length, MOST_NAMES)) ?? Buffer.alloc(0),
      )
    if (!family) return []
    const fixed =
      saysFixed(file, table('post'), table('OS/2'), readAt) ||
      advancesFixed(file, table('hhea'), table('hmtx'), readAt)
    return [{ family, fixed }]
  })
}

/** The English name where there is one; that of the typographic family before the plain one. */
export function familyOfNameTable(table: Buffer): string | null {
  const ids = [TYPOGRAPHIC_FAMILY, FAMILY]
  const names = fontNames(table, ids)
  const [best] = ids
    .flatMap((id) => names.get(id) ?? [])
    .filter(({ rank }) => rank < OF_SIGNS)
    .sort((one, other) => one.rank - other.rank)
  return best?.text || null
}

/**
 * Whether nearly all characters are one, two or three times as wide as the commonest width.
 * Many a code font says nowhere else that it is one.
 */
export function advancesFixed(
  file: string,
  hhea: FontTable | undefined,
  hmtx: FontTable | undefined,
  readAt: ReadAt = readFileAt,
): boolean {
  if (!hhea || !hmtx) return false
  const metrics = readWhole(readAt, file, hhea.offset + 34, 2)
  const count = Math.min(metrics ? u16(metrics, 0) : 0, ADVANCES)
  if (count < FEWEST_ADVANCES) return false
  const widths = readWhole(readAt, file, hmtx.offset, 4 * count)
  if (!widths) return false

  const widthCounts = new Map<number, number>()
  let total = 0
  for (let i = 0; i < count; i++) {
    const width = u16(widths, 4 * i)
    if (width === 0) continue
    widthCounts.set(width, (widthCounts.get(width) ?? 0) + 1)
    total++
  }
  if (total < FEWEST_ADVANCES) return false
  const most = Math.max(...widthCounts.values())
  const [common = 0] = [...widthCounts].find(([, times]) => times === most) ?? []
  const fitting = [1, 2, 3].reduce(
    (sum, factor) => sum + (widthCounts.get(common * factor) ?? 0),
    0,
  )
  return fitting * 20 >= total * 19
}

function fontStarts(file: string, readAt: ReadAt): number[] {
  const header = readWhole(readAt, file, 0, 12)
  if (!header) return []
  const tag = header.toString('latin1', 0, 4)
  if (tag === 'OTTO' || tag === 'true' || u32(header, 0) === 0x00010000) return [0]
  if (tag !== 'ttcf') return []
  const count = Math.min(u32(header, 8), MOST_FONTS)
  const offsets = readWhole(readAt, file, 12, 4 * count)
  return offsets ? Array.from({ length: count }, (_, i) => u32(offsets, 4 * i)) : []
}

function saysFixed(
  file: string,
  post: FontTable | undefined,
  os2: FontTable | undefined,
  readAt: ReadAt,
): boolean {
  const flags = post && readAt(file, post.offset, 16)
  if (flags && u32(flags, 12) !== 0) return true
  // PANOSE: Latin text, monospaced.
  const panose = os2 && readAt(file, os2.offset + 32, 10)
  return panose?.[0] === 2 && panose[3] === 9
}

function readWhole(readAt: ReadAt, file: string, offset: number, length: number): Buffer | null {
  const bytes = readAt(file, offset, length)
  return bytes && bytes.length >= length ? bytes : null
}

function readFileAt(file: string, offset: number, length: number): Buffer | null {
  let open: number | undefined
  try {
    open = openSync(file, 'r')
    const bytes = Buffer.alloc(length)
    return bytes.subarray(0, readSync(open, bytes, 0, length, offset))
  } catch {
    return null
  } finally {
    if (open !== undefined) closeSync(open)
  }
}

import { closeSync, openSync, readSync } from 'node:fs'

/*
 * Reads of a font file only what tells its family and whether it is monospaced: some hundred
 * bytes here and there. Numbers are big-endian; a damaged file gives fewer faces, never an
 * error, and the limits bound the work on it.
 * https://learn.microsoft.com/typography/opentype/spec/otff
 */

export interface Face {
  family: string
  /** Monospaced. */
  fixed: boolean
}

/** Up to `length` bytes of a file, fewer at its end; null when it can’t be read. */
export type ReadAt = (file: string, offset: number, length: number) => Buffer | null

export interface FontTable {
  tag: string
  /** From the start of the file. */
  offset: number
  length: number
}

const MOST_FONTS = 64
const MOST_TABLES = 128
const MOST_NAMES = 512 * 1024
const ADVANCES = 400
const FEWEST_ADVANCES = 20

const WINDOWS = 3
const MACINTOSH = 1
const UNICODE = 0

/** A collection holds several fonts; a file that isn’t a font holds none. */
export function facesOfFile(file: string, readAt: ReadAt = readFileAt): Face[] {
  return fontStarts(file, readAt).flatMap((start) => {
    const tables = tablesOf(file, start, readAt)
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
  const strings = u16(table, 4)
  let best: { score: number; platform: number; text: Buffer } | undefined
  for (let i = 0; i < u16(table, 2); i++) {
    const at = 6 + 12 * i
    if (at + 12 > table.length) break
    const [platform, encoding, language] = [u16(table, at), u16(table, at + 2), u16(table, at + 4)]
    const [id, length, offset] = [u16(table, at + 6), u16(table, at + 8), u16(table, at + 10)]
    if (id !== 1 && id !== 16) continue
    if (strings + offset + length > table.length) continue
    if (platform === WINDOWS && encoding !== 1 && encoding !== 10) continue
    const score = 2 * rankOf(platform, language) + (id === 16 ? 0 : 1)
    if (best && best.score <= score) continue
    const text = table.subarray(strings + offset, strings + offset + length)
    best = { score, platform, text }
  }
  if (!best) return null
  const inUnicode = best.platform === WINDOWS || best.platform === UNICODE
  const text = new TextDecoder(inUnicode ? 'utf-16be' : 'macintosh').decode(best.text)
  return text.replaceAll('\0', '').trim() || null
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

function tablesOf(file: string, start: number, readAt: ReadAt): FontTable[] {
  const header = readWhole(readAt, file, start, 12)
  if (!header) return []
  const count = Math.min(u16(header, 4), MOST_TABLES)
  const records = readWhole(readAt, file, start + 12, 16 * count)
  if (!records) return []
  return Array.from({ length: count }, (_, i) => ({
    tag: records.toString('latin1', 16 * i, 16 * i + 4),
    offset: u32(records, 16 * i + 8),
    length: u32(records, 16 * i + 12),
  }))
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

function rankOf(platform: number, language: number): number {
  if (platform === WINDOWS) return language === 1033 ? 0 : 3
  if (platform === MACINTOSH && language === 0) return 1
  return platform === UNICODE ? 2 : 9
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

/** A number beyond the bytes that were read counts as 0. */
function u16(bytes: Buffer, at: number): number {
  return at + 2 <= bytes.length ? bytes.readUInt16BE(at) : 0
}

function u32(bytes: Buffer, at: number): number {
  return at + 4 <= bytes.length ? bytes.readUInt32BE(at) : 0
}

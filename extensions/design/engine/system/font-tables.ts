import { brotliDecompressSync, inflateSync } from 'node:zlib'
import { fontTables } from '#packages/os'

/** More than any font unpacks to; a small file could otherwise fill the memory. */
const MOST_BYTES = 128_000_000

const WANTED = new Set(['name', 'OS/2', 'fvar'])

type Tables = Map<string, Buffer>

/** The tables of a font file that say what it is. Throws when the file is cut off or damaged. */
export function tablesOf(bytes: Uint8Array): Tables {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const container = file.toString('latin1', 0, 4)
  if (container === 'wOF2') return woff2Tables(file)
  if (container === 'wOFF') return woffTables(file)
  return plainTables(file)
}

function plainTables(file: Buffer): Tables {
  const directory = fontTables((offset, length) => file.subarray(offset, offset + length))
  return new Map(
    directory
      .filter(({ tag }) => WANTED.has(tag))
      .map(({ tag, offset, length }) => [tag, part(file, offset, length)]),
  )
}

/** https://www.w3.org/TR/WOFF/#TableDirectory */
function woffTables(file: Buffer) {
  const tables: Tables = new Map()
  for (let index = 0; index < file.readUInt16BE(12); index++) {
    const entry = part(file, 44 + index * 20, 20)
    const tag = entry.toString('latin1', 0, 4)
    // Each listing of a table could unpack to the most there may be.
    if (!WANTED.has(tag) || tables.has(tag)) continue
    const [packed, length] = [entry.readUInt32BE(8), entry.readUInt32BE(12)]
    const table = part(file, entry.readUInt32BE(4), packed)
    tables.set(tag, packed < length ? inflateSync(table, { maxOutputLength: MOST_BYTES }) : table)
  }
  return tables
}

/** Those of the numbered tags that matter here: https://www.w3.org/TR/WOFF2/#table_dir_format */
const NUMBERED = new Map([
  [5, 'name'],
  [6, 'OS/2'],
  [10, 'glyf'],
  [11, 'loca'],
  [47, 'fvar'],
])
const TAG_FOLLOWS = 63

/** All tables are packed as one, so each is found by the lengths of those before it. */
function woff2Tables(file: Buffer) {
  const places: { tag: string | undefined; start: number; length: number }[] = []
  let at = 48
  let start = 0

  const readNumber = () => {
    let value = 0
    for (let count = 0; count < 5; count++) {
      const byte = file.readUInt8(at++)
      value = value * 128 + (byte & 127)
      if (byte < 128) return value
    }
    throw new Error('a length of more than five bytes')
  }

  for (let index = 0; index < file.readUInt16BE(12); index++) {
    const flags = file.readUInt8(at++)
    const number = flags & 63
    let tag = NUMBERED.get(number)
    if (number === TAG_FOLLOWS) {
      tag = part(file, at, 4).toString('latin1')
      at += 4
    }
    const plainLength = readNumber()
    const version = flags >> 6
    // Version 0 is the transformed one for these two, and the plain one for all others.
    const transformed = tag === 'glyf' || tag === 'loca' ? version === 0 : version !== 0
    const length = transformed ? readNumber() : plainLength
    places.push({ tag, start, length })
    start += length
  }

  const packed = part(file, at, file.readUInt32BE(20))
  const unpacked = brotliDecompressSync(packed, { maxOutputLength: MOST_BYTES })
  const tables: Tables = new Map()
  for (const { tag, start, length } of places) {
    if (tag && WANTED.has(tag)) tables.set(tag, part(unpacked, start, length))
  }
  return tables
}

/** Throws when the bytes end before the part does. */
function part(bytes: Buffer, start: number, length: number) {
  if (start + length > bytes.length) throw new Error('the font ends too early')
  return bytes.subarray(start, start + length)
}

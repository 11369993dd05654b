import {
  closeSync,
  createReadStream,
  createWriteStream,
  fstatSync,
  openSync,
  readSync,
} from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { pipeline } from 'node:stream/promises'
import { createInflateRaw } from 'node:zlib'
import type { ZipEntry } from './types.ts'

/*
 * Reads plain zip archives, never more of one at a time than its list of files: no ZIP64, no
 * encryption, nothing but stored and deflated entries. What an entry’s size must be is the only
 * check of its contents.
 */

const END_SIGNATURE = Buffer.from([0x50, 0x4b, 0x05, 0x06])
const END_BYTES = 22
const COMMENT_MOST = 65_535
const LISTED_SIGNATURE = 0x02014b50
const LISTED_BYTES = 46
const LOCAL_SIGNATURE = 0x04034b50
const LOCAL_BYTES = 30

const STORED = 0
const DEFLATED = 8

/** What the archive holds, in the order of its own list. */
export function zipEntries(file: string): ZipEntry[] {
  return withArchive(file, (archive) => {
    const size = fstatSync(archive).size
    const tailBytes = Math.min(size, END_BYTES + COMMENT_MOST)
    const tail = bytesAt(archive, size - tailBytes, tailBytes)
    const end = tail.length < END_BYTES ? -1 : tail.lastIndexOf(END_SIGNATURE, -END_BYTES)
    if (end < 0) throw new Error('it isn’t a zip')

    const count = tail.readUInt16LE(end + 10)
    const listBytes = tail.readUInt32LE(end + 12)
    const listAt = tail.readUInt32LE(end + 16)
    if (count === 0xffff || listAt === 0xffffffff) {
      throw new Error('it is a ZIP64, which this doesn’t read')
    }
    if (listAt + listBytes > size) throw brokenList()
    return entriesIn(bytesAt(archive, listAt, listBytes), count)
  })
}

/** Writes one entry out. A failure leaves what was written so far. */
export async function unzipEntry(file: string, entry: ZipEntry, to: string): Promise<void> {
  const { name, method, compressed, size } = entry
  if (method !== STORED && method !== DEFLATED) {
    throw new Error(`${name} is packed in a way this doesn’t read (${method})`)
  }
  const start = withArchive(file, (archive) => dataStart(archive, entry))
  if (compressed === 0) return writeFile(to, '')

  let bytes = 0
  const sizeDiffers = () => new Error(`${name} didn’t come out as ${size} bytes`)
  async function* counted(pieces: AsyncIterable<Buffer>) {
    for await (const piece of pieces) {
      bytes += piece.length
      // Somebody else’s archive may hold a thousand times what it names.
      if (bytes > size) throw sizeDiffers()
      yield piece
    }
  }
  const packed = createReadStream(file, { start, end: start + compressed - 1 })
  const out = createWriteStream(to)
  if (method === STORED) await pipeline(packed, counted, out)
  else await pipeline(packed, createInflateRaw(), counted, out)
  if (bytes !== size) throw sizeDiffers()
}

function entriesIn(list: Buffer, count: number) {
  const entries: ZipEntry[] = []
  let at = 0
  for (let left = count; left > 0; left--) {
    if (at + LISTED_BYTES > list.length || list.readUInt32LE(at) !== LISTED_SIGNATURE) {
      throw brokenList()
    }
    const nameEnd = at + LISTED_BYTES + list.readUInt16LE(at + 28)
    const next = nameEnd + list.readUInt16LE(at + 30) + list.readUInt16LE(at + 32)
    if (next > list.length) throw brokenList()
    entries.push({
      name: list.toString('utf8', at + LISTED_BYTES, nameEnd).replaceAll('\\', '/'),
      method: list.readUInt16LE(at + 10),
      compressed: list.readUInt32LE(at + 20),
      size: list.readUInt32LE(at + 24),
      offset: list.readUInt32LE(at + 42),
    })
    at = next
  }
  return entries
}

/** The header before the data has lengths of its own; the sizes in it may be missing. */
function dataStart(archive: number, { name, offset }: ZipEntry) {
  const header = bytesAt(archive, offset, LOCAL_BYTES)
  if (header.length < LOCAL_BYTES || header.readUInt32LE(0) !== LOCAL_SIGNATURE) {
    throw new Error(`${name}'s header is broken`)
  }
  return offset + LOCAL_BYTES + header.readUInt16LE(26) + header.readUInt16LE(28)
}

function withArchive<T>(file: string, work: (archive: number) => T): T {
  const archive = openSync(file, 'r')
  try {
    return work(archive)
  } finally {
    closeSync(archive)
  }
}

/** Fewer bytes where the file ends before. */
function bytesAt(archive: number, position: number, length: number) {
  const bytes = Buffer.alloc(length)
  let got = 0
  while (got < length) {
    const read = readSync(archive, bytes, got, length - got, position + got)
    if (read === 0) break
    got += read
  }
  return bytes.subarray(0, got)
}

function brokenList() {
  return new Error('its list of files is broken')
}

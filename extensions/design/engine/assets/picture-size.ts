import { closeSync, openSync, readFileSync, readSync } from 'node:fs'

export interface Size {
  w: number
  h: number
}

/** Most pictures tell their size in so many bytes. */
const HEAD = 256 * 1024
const SVG_HEAD = 4_000

/** A picture’s size from its first bytes; undefined when they don’t tell. */
export function pictureSize(bytes: Uint8Array, fileName = ''): Size | undefined {
  const head = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  try {
    return sizeIn(head) ?? (isSvg(head, fileName) ? svgSize(head) : undefined)
  } catch {
    // It ends before its size.
    return undefined
  }
}

/** A picture file’s size, without reading all of it. */
export function sizeOfFile(file: string): Size | undefined {
  try {
    const head = headOf(file)
    const size = pictureSize(head, file)
    // What cameras and phones add can push a JPEG’s size megabytes down.
    const goesOn = !size && head.length === HEAD && isJpeg(head)
    return goesOn ? pictureSize(readFileSync(file), file) : size
  } catch {
    return undefined
  }
}

/** A file’s first bytes. */
export function headOf(path: string): Buffer {
  const file = openSync(path, 'r')
  try {
    const head = Buffer.alloc(HEAD)
    return head.subarray(0, readSync(file, head, 0, HEAD, 0))
  } finally {
    closeSync(file)
  }
}

function sizeIn(head: Buffer): Size | undefined {
  const text = (at: number, length: number) => head.toString('latin1', at, at + length)
  if (text(0, 4) === '\x89PNG') return { w: head.readUInt32BE(16), h: head.readUInt32BE(20) }
  if (text(0, 3) === 'GIF') return { w: head.readUInt16LE(6), h: head.readUInt16LE(8) }
  if (text(0, 4) === 'RIFF' && text(8, 4) === 'WEBP') return webpSize(head, text(12, 4))
  return isJpeg(head) ? jpegSize(head) : undefined
}

function isJpeg(head: Buffer) {
  return head[0] === 0xff && head[1] === 0xd8
}

function webpSize(head: Buffer, chunk: string): Size | undefined {
  if (chunk === 'VP8X') return { w: head.readUIntLE(24, 3) + 1, h: head.readUIntLE(27, 3) + 1 }
  if (chunk === 'VP8L') {
    const both = head.readUInt32LE(21)
    return { w: (both & 0x3fff) + 1, h: ((both >>> 14) & 0x3fff) + 1 }
  }
  if (chunk === 'VP8 ') {
    return { w: head.readUInt16LE(26) & 0x3fff, h: head.readUInt16LE(28) & 0x3fff }
  }
  return undefined
}

/** Walks the segments up to the one that starts a frame. */
function jpegSize(head: Buffer): Size | undefined {
  let at = 2
  while (at + 10 <= head.length) {
    if (head[at] !== 0xff) return undefined
    const marker = head.readUInt8(at + 1)
    // The other markers of this range don’t start a frame.
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)) {
      return { w: head.readUInt16BE(at + 7), h: head.readUInt16BE(at + 5) }
    }
    at += 2 + head.readUInt16BE(at + 2)
  }
  return undefined
}

function isSvg(head: Buffer, fileName: string) {
  return /\.svg$/i.test(fileName) || head.toString('utf8', 0, 200).includes('<svg')
}

function svgSize(head: Buffer): Size | undefined {
  const [root = ''] = /<svg\b[^>]*/i.exec(head.toString('utf8', 0, SVG_HEAD)) ?? []
  const attribute = (name: string) =>
    new RegExp(`\\s${name}\\s*=\\s*["']\\s*([^"']*)`, 'i').exec(root)?.[1] ?? ''

  const box = attribute('viewBox')
    .trim()
    .split(/[\s,]+/)
  const boxed = box.length === 4 ? sized(Number(box[2]), Number(box[3])) : undefined
  return (
    boxed ?? sized(Number.parseFloat(attribute('width')), Number.parseFloat(attribute('height')))
  )
}

function sized(w: number, h: number): Size | undefined {
  return Number.isFinite(w) && Number.isFinite(h)
    ? { w: Math.round(w), h: Math.round(h) }
    : undefined
}

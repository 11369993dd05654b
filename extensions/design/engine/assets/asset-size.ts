import { closeSync, openSync, readFileSync, readSync } from 'node:fs'
import { type PictureSize, pictureSizeIn } from '#packages/os'

/** Most pictures tell their size in so many bytes. */
const HEAD = 256 * 1024
const SVG_HEAD = 4_000

/** A picture’s or an SVG’s size, without reading all of its file; undefined when it doesn’t tell. */
export function sizeOfFile(file: string): PictureSize | undefined {
  try {
    const head = headOf(file)
    const size = pictureSizeIn(head)
    if (size) return size
    if (looksLikeSvg(head, file)) return svgSize(head)
    // What cameras and phones add can push a JPEG’s size megabytes down.
    const goesOn = head.length === HEAD && head.readUInt16BE(0) === 0xffd8
    return goesOn ? pictureSizeIn(readFileSync(file)) : undefined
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

function looksLikeSvg(head: Buffer, fileName: string) {
  return /\.svg$/i.test(fileName) || head.toString('utf8', 0, 200).includes('<svg')
}

function svgSize(head: Buffer): PictureSize | undefined {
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

function sized(w: number, h: number): PictureSize | undefined {
  return Number.isFinite(w) && Number.isFinite(h)
    ? { w: Math.round(w), h: Math.round(h) }
    : undefined
}

import { closeSync, fstatSync, openSync, readSync } from 'node:fs'

/** Bytes before the JSON of a GLB. */
const HEAD = 20

/**
 * The beginning of a GLB, with its JSON and none of its data: its facts and parts are read from that
 * alone. Undefined when there is no such file.
 */
export function glbHead(path: string): Buffer | undefined {
  let file: number | undefined
  try {
    file = openSync(path, 'r')
    const { size } = fstatSync(file)
    const head = Buffer.alloc(Math.min(HEAD, size))
    readSync(file, head, 0, head.length, 0)
    if (head.length < HEAD) return head
    const bytes = Buffer.alloc(Math.min(HEAD + head.readUInt32LE(12), size))
    readSync(file, bytes, 0, bytes.length, 0)
    return bytes
  } catch {
    return undefined
  } finally {
    if (file !== undefined) closeSync(file)
  }
}

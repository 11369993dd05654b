import { open, stat } from 'node:fs/promises'

/** In bytes. */
const LARGEST = 2_000_000

/** How far a binary file is looked for. */
const LOOKED_AT = 8_000

/** The first characters of a text file; undefined for any other, and for one that is very large. */
export async function textFile(path: string, most: number): Promise<string | undefined> {
  try {
    const stats = await stat(path)
    // Opening a pipe would wait for whoever writes into it.
    if (!stats.isFile() || stats.size > LARGEST) return undefined
    const bytes = await firstBytes(path, Math.max(most * 2, LOOKED_AT))
    if (bytes.subarray(0, LOOKED_AT).includes(0)) return undefined
    // As part of a stream: the last character may be cut in the middle.
    return new TextDecoder().decode(bytes.subarray(0, most * 2), { stream: true }).slice(0, most)
  } catch {
    return undefined
  }
}

async function firstBytes(path: string, most: number): Promise<Buffer> {
  const file = await open(path)
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(most), 0, most, 0)
    return buffer.subarray(0, bytesRead)
  } finally {
    await file.close()
  }
}

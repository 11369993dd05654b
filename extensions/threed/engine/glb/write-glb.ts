import type { GlbDocument } from '../types/glb.ts'
import { aligned, BIN_CHUNK, GLTF, JSON_CHUNK } from './container.ts'

export function writeGlb({ json, bin }: GlbDocument): Buffer {
  const { buffers: _, ...rest } = json
  const buffers = [{ byteLength: bin.length }]
  const text = Buffer.from(JSON.stringify(bin.length > 0 ? { ...rest, buffers } : rest))
  const textLength = aligned(text.length)
  const binLength = aligned(bin.length)
  // Memory of its own, which a thread can hand over.
  const file = Buffer.allocUnsafeSlow(20 + textLength + (bin.length > 0 ? 8 + binLength : 0))
  file.writeUInt32LE(GLTF, 0)
  file.writeUInt32LE(2, 4)
  file.writeUInt32LE(file.length, 8)
  file.writeUInt32LE(textLength, 12)
  file.writeUInt32LE(JSON_CHUNK, 16)
  file.fill(' ', 20 + text.copy(file, 20), 20 + textLength)
  if (bin.length === 0) return file
  const start = 20 + textLength
  file.writeUInt32LE(binLength, start)
  file.writeUInt32LE(BIN_CHUNK, start + 4)
  file.set(bin, start + 8)
  file.fill(0, start + 8 + bin.length)
  return file
}

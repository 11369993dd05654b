import { fromBase64, toBase64 } from './encodings.ts'
import { INLINE_MOST, PART_BYTES } from './limits.ts'
import { fileHashOf, type MessageFile, type MessagePart, type MessageRecord } from './message.ts'

/*
 * How the files of a message travel: small ones inside the message’s own frame, others in parts,
 * each in a frame of its own. Both sides work out from the record alone which go how.
 */

/** The indices of the files that travel inside the message’s own frame. */
export function inlineOf({ words, reply, files = [] }: MessageRecord): Set<number> {
  let total = Buffer.byteLength(words) + Buffer.byteLength(reply?.words ?? '')
  const inline = new Set<number>()
  for (const [index, { size }] of files.entries()) {
    if (total + size > INLINE_MOST) continue
    total += size
    inline.add(index)
  }
  return inline
}

/** Where the parts of a file begin, in bytes. */
export function partStarts(size: number): number[] {
  return Array.from({ length: Math.ceil(size / PART_BYTES) }, (_, part) => part * PART_BYTES)
}

/** What to send of the files whose bytes are given by index. */
export function wireOf(
  record: MessageRecord,
  bytes: ReadonlyMap<number, Uint8Array>,
): { data?: string[]; parts: MessagePart[] } {
  const { id, files = [] } = record
  if (files.length === 0) return { parts: [] }
  const inline = inlineOf(record)
  const data = files.map((_, index) => {
    const whole = inline.has(index) ? bytes.get(index) : undefined
    return whole ? toBase64(whole) : ''
  })
  const parts = files.flatMap(({ size }, file) => {
    const whole = inline.has(file) ? undefined : bytes.get(file)
    if (!whole) return []
    return partStarts(size).map((at) => {
      return { id, file, at, data: toBase64(whole.subarray(at, at + PART_BYTES)) }
    })
  })
  return { data, parts }
}

/** The bytes of a file that came with its message; nothing for one that comes in parts. */
export function inlineFile(
  record: MessageRecord,
  data: unknown,
  index: number,
): Uint8Array | 'bad' | undefined {
  const file = record.files?.[index]
  if (!file || data === undefined || !inlineOf(record).has(index)) return undefined
  if (!Array.isArray(data) || data.length !== record.files?.length) return 'bad'
  const bytes = decoded(data[index])
  return bytes && isWhole(file, bytes) ? bytes : 'bad'
}

/** Keeps one part in `held`, by where it begins, and gives the whole file once all are there. */
export function addPart(
  file: MessageFile,
  held: Map<number, Uint8Array>,
  { at, data }: MessagePart,
): Uint8Array | 'bad' | 'kept' {
  const bytes = decoded(data)
  if (at >= file.size || bytes?.length !== Math.min(PART_BYTES, file.size - at)) return 'bad'
  held.set(at, bytes)

  const whole = new Uint8Array(file.size)
  for (const start of partStarts(file.size)) {
    const part = held.get(start)
    if (!part) return 'kept'
    whole.set(part, start)
  }
  return isWhole(file, whole) ? whole : 'bad'
}

function isWhole({ size, hash }: MessageFile, bytes: Uint8Array): boolean {
  return bytes.length === size && fileHashOf(bytes) === hash
}

function decoded(text: unknown): Uint8Array | undefined {
  if (typeof text !== 'string') return undefined
  try {
    return fromBase64(text)
  } catch {
    return undefined
  }
}

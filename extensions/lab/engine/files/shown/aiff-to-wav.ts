import { setImmediate as nextTurn } from 'node:timers/promises'

/*
 * AIFF is what Macs record sound in, and few browsers play it. Its samples are those of a WAV with their
 * bytes in the other order: https://www.mmsp.ece.mcgill.ca/Documents/AudioFormats/AIFF/AIFF.html
 */

const FLOATS = ['fl32', 'fl64']
const KINDS = ['none', 'twos', 'sowt', ...FLOATS]
const HEADER = 44
/** A file of empty chunks alone would hold up the engine. */
const MOST_CHUNKS = 10_000
/** Converted at once, with a turn for everybody else after it. */
const SLICE = 1024 * 1024

interface Sound {
  channels: number
  frames: number
  /** In a sample. */
  bits: number
  /** Samples in a second. */
  rate: number
  /** How the samples lie, in small letters. */
  kind: string
}

/** The same sound as a WAV; undefined for what is no AIFF, or one with samples of another kind. */
export async function aiffToWav(file: Buffer): Promise<Buffer<ArrayBuffer> | undefined> {
  const { sound, data } = partsOf(file)
  if (!sound || !data) return undefined
  const { channels, frames, bits, kind } = sound
  const isFloat = FLOATS.includes(kind)
  const from = kind === 'fl64' ? 8 : isFloat ? 4 : Math.ceil(bits / 8)
  const to = isFloat ? 4 : from
  const samples = Math.min(frames * channels, Math.floor(data.length / from))
  const header = wavHeader(sound, { width: to, isFloat, bytes: samples * to })
  if (!header) return undefined

  const wav = Buffer.alloc(HEADER + samples * to)
  header.copy(wav)
  for (let first = 0; first < samples; first += SLICE) {
    const slice = data.subarray(first * from, Math.min(first + SLICE, samples) * from)
    turned(slice, kind, from).copy(wav, HEADER + first * to)
    await nextTurn()
  }
  return wav
}

function partsOf(file: Buffer): { sound?: Sound; data?: Buffer } {
  const form = idAt(file, 8)
  if (file.length < 12 || idAt(file, 0) !== 'FORM' || !['AIFF', 'AIFC'].includes(form)) return {}
  const parts: ReturnType<typeof partsOf> = {}
  for (let at = 12, n = 0; at + 8 <= file.length && n < MOST_CHUNKS; n++) {
    const id = idAt(file, at)
    const length = file.readUInt32BE(at + 4)
    const body = file.subarray(at + 8, at + 8 + length)
    if (id === 'COMM') parts.sound = soundOf(body, form)
    if (id === 'SSND' && body.length >= 8) parts.data = body.subarray(8 + body.readUInt32BE(0))
    at += 8 + length + (length % 2)
  }
  return parts
}

const idAt = (file: Buffer, at: number) => file.toString('latin1', at, at + 4)

function soundOf(body: Buffer, form: string): Sound | undefined {
  if (body.length < 18) return undefined
  const hasKind = form === 'AIFC' && body.length >= 22
  const sound = {
    channels: body.readUInt16BE(0),
    frames: body.readUInt32BE(2),
    bits: body.readUInt16BE(6),
    rate: Math.round(extendedAt(body, 8)),
    kind: hasKind ? idAt(body, 18).toLowerCase() : 'none',
  }
  const { channels, bits, rate, kind } = sound
  return channels && bits && rate && KINDS.includes(kind) ? sound : undefined
}

/** A number of 80 bits: sign and exponent, then 64 bits of which the first stands for 1. */
function extendedAt(bytes: Buffer, at: number): number {
  const exponent = (bytes.readUInt16BE(at) & 0x7fff) - 16_383
  return Number(bytes.readBigUInt64BE(at + 2)) * 2 ** (exponent - 63)
}

/** Undefined for numbers that a WAV has no room for. */
function wavHeader(
  { channels, rate }: Sound,
  { width, isFloat, bytes }: { width: number; isFloat: boolean; bytes: number },
): Buffer | undefined {
  const block = channels * width
  if (width > 4 || block > 0xffff || rate * block > 0xffffffff) return undefined
  const header = Buffer.alloc(HEADER)
  header.write('RIFF', 0)
  header.writeUInt32LE(36 + bytes, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(isFloat ? 3 : 1, 20)
  header.writeUInt16LE(channels, 22)
  header.writeUInt32LE(rate, 24)
  header.writeUInt32LE(rate * block, 28)
  header.writeUInt16LE(block, 32)
  header.writeUInt16LE(width * 8, 34)
  header.write('data', 36)
  header.writeUInt32LE(bytes, 40)
  return header
}

/** Samples as a WAV has them. */
function turned(samples: Buffer, kind: string, width: number): Buffer {
  if (kind === 'fl64') return toShortFloats(samples)
  // Of one byte they are signed in an AIFF, and not in a WAV.
  if (width === 1) return Buffer.from(samples.map((byte) => byte ^ 0x80))
  if (kind === 'sowt') return samples
  const other = Buffer.alloc(samples.length)
  for (let first = 0; first < samples.length; first += width) {
    for (let n = 0; n < width; n++) other[first + n] = samples[first + width - 1 - n] ?? 0
  }
  return other
}

function toShortFloats(samples: Buffer): Buffer {
  const floats = Buffer.alloc(samples.length / 2)
  for (let at = 0; at < floats.length; at += 4)
    floats.writeFloatLE(samples.readDoubleBE(at * 2), at)
  return floats
}

import { keep } from '../folder/keep.ts'
import type { Chunk, KeptError, Mask, NormaliseOptions } from '../types/index.ts'
import { wordsOf } from './content-type.ts'
import { hasLongNumber, parseExact } from './long-numbers.ts'
import { scrubText, scrubValue } from './scrub.ts'

/** The most letters that stand in a line; more go into a file. */
export const LINE_MOST = 64 * 1024

/** They sign in, or tell of the connection and the recorded moment. */
const DROPPED = new Set([
  'set-cookie',
  'cookie',
  'authorization',
  'proxy-authorization',
  'www-authenticate',
  'proxy-authenticate',
  'content-encoding',
  'content-length',
  'transfer-encoding',
  'connection',
  'keep-alive',
  'date',
])

/** By their names in small letters, without those that tell of the connection or sign in. */
export function keptHeaders(headers: Headers, options: NormaliseOptions): Record<string, string> {
  return Object.fromEntries(
    [...headers]
      .filter(([name]) => !DROPPED.has(name))
      .map(([name, value]) => [name, scrubText(value, options)]),
  )
}

/** An answer’s text as it is kept: byte for byte when there is nothing to scrub. */
export function scrubWords(text: string, options: NormaliseOptions): string {
  const exact = hasLongNumber(text)
  let value: unknown
  try {
    value = exact ? parseExact(text) : JSON.parse(text)
  } catch {
    return scrubText(text, options)
  }
  // The mask can’t change a number that stays as written: it gets the whole text.
  const mask: Mask | undefined = exact ? options.mask : undefined
  const clean = JSON.stringify(scrubValue(value, mask ? withoutMask(options) : options))
  if (clean === JSON.stringify(value)) return scrubText(text, options)
  return mask?.keepText(clean) ?? clean
}

const UNMASKED = new WeakMap<NormaliseOptions, NormaliseOptions>()

/** One record for each, as paths are looked up once for it. Secrets are still read at each use. */
function withoutMask(options: NormaliseOptions): NormaliseOptions {
  const before = UNMASKED.get(options)
  if (before) return before
  const unmasked: NormaliseOptions = {
    home: options.home,
    get secrets() {
      return options.secrets
    },
  }
  UNMASKED.set(options, unmasked)
  return unmasked
}

/** `file` is the digest of a file in the flow’s folder. */
export function keepBody(
  dir: string,
  bytes: Uint8Array,
  type: string,
  options: NormaliseOptions,
): { body: string } | { file: string } {
  const words = wordsOf(bytes, type)
  if (words === undefined) return { file: keep(dir, bytes) }
  const body = scrubWords(words, options)
  return body.length > LINE_MOST ? { file: keep(dir, body) } : { body }
}

/** A program’s output. */
export function keepWords(
  dir: string,
  text: string,
  options: NormaliseOptions,
): { text: string } | { file: string } {
  const clean = scrubText(text, options)
  return clean.length > LINE_MOST ? { file: keep(dir, clean) } : { text: clean }
}

export function scrubChunks(chunks: Chunk[], options: NormaliseOptions): Chunk[] {
  return chunks.map(([at, text, error]) => {
    const clean = scrubText(text, options)
    return error ? [at, clean, error] : [at, clean]
  })
}

export function errorOf(thrown: unknown, options: NormaliseOptions): KeptError {
  const { name, message, status } = Object(thrown) as Partial<Record<keyof KeptError, unknown>>
  return {
    name: typeof name === 'string' && name ? name : 'Error',
    message: scrubText(typeof message === 'string' ? message : String(thrown), options),
    ...(typeof status === 'number' && { status }),
  }
}

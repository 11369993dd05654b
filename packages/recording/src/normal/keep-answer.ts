import { notBuilt } from '../not-built.ts'
import type { Chunk, KeptError, NormaliseOptions } from '../types/index.ts'

/** The most letters that stand in a line; more go into a file. */
export const LINE_MOST = 64 * 1024

/** By their names in small letters, without those that tell of the connection or sign in. */
export function keptHeaders(headers: Headers, options: NormaliseOptions): Record<string, string> {
  return notBuilt('keptHeaders', headers, options)
}

/** An answer’s text as it is kept: byte for byte when there is nothing to scrub. */
export function scrubWords(text: string, options: NormaliseOptions): string {
  return notBuilt('scrubWords', text, options)
}

/** `file` is the digest of a file in the flow’s folder. */
export function keepBody(
  dir: string,
  bytes: Uint8Array,
  type: string,
  options: NormaliseOptions,
): { body: string } | { file: string } {
  return notBuilt('keepBody', dir, bytes, type, options)
}

/** A program’s output. */
export function keepWords(
  dir: string,
  text: string,
  options: NormaliseOptions,
): { text: string } | { file: string } {
  return notBuilt('keepWords', dir, text, options)
}

export function scrubChunks(chunks: Chunk[], options: NormaliseOptions): Chunk[] {
  return notBuilt('scrubChunks', chunks, options)
}

export function errorOf(thrown: unknown, options: NormaliseOptions): KeptError {
  return notBuilt('errorOf', thrown, options)
}

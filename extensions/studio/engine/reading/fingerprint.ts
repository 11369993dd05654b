import { notBuilt } from '../state/not-built.ts'
import type { MediaWork } from '../types/job.ts'

/** Of 32 × 32 levels of grey, row by row: 16 hexadecimal digits. */
export function phashFromPixels(pixels: Uint8Array): string {
  return notBuilt('phashFromPixels', pixels)
}

export async function imagePhash(file: string, work: MediaWork = {}): Promise<string> {
  return notBuilt('imagePhash', file, work)
}

/** Those at a tenth, the half and nine tenths of a video. */
export async function videoHashes(
  file: string,
  seconds: number,
  work: MediaWork = {},
): Promise<[string, string, string]> {
  return notBuilt('videoHashes', file, seconds, work)
}

/** In how many of their 64 bits two fingerprints differ. */
export function hamming(one: string, other: string): number {
  return notBuilt('hamming', one, other)
}

/** A fingerprint as two words of 32 bits, for whoever compares thousands. */
export function hashParts(hash: string): [number, number] {
  return notBuilt('hashParts', hash)
}

/** Of the whole file, in hexadecimal digits. */
export async function sha256(file: string, work: MediaWork = {}): Promise<string> {
  return notBuilt('sha256', file, work)
}

import { notBuilt } from '../not-built.ts'

export function isStream(type: string): boolean {
  return notBuilt('isStream', type)
}

/** Undefined for bytes that aren’t words, by their type or in truth. */
export function wordsOf(bytes: Uint8Array, type: string): string | undefined {
  return notBuilt('wordsOf', bytes, type)
}

import type { FaceReading } from './font-file.ts'

/** A guess from the file’s name alone. */
export function fontFromName(_fileName: string): FaceReading {
  throw new Error('not here yet')
}

/** 700 for "Bold Italic"; 400 when no word names a weight. */
export function weightOfWords(_text: string): number {
  throw new Error('not here yet')
}

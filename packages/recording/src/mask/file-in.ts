import { readFileSync, writeFileSync } from 'node:fs'
import { wordsOf } from '../normal/content-type.ts'
import type { Mask } from '../types/index.ts'

/** Puts demo values into a text file, where it lies. Throws when it can’t be written. */
export function fileIn(file: string, mask: Mask): void {
  const words = textIn(file)
  const swapped = words && mask.swapWords(words)
  if (swapped && swapped !== words) writeFileSync(file, swapped)
}

/** Undefined for a file that isn’t there, can’t be read or isn’t words. */
function textIn(file: string): string | undefined {
  try {
    return wordsOf(readFileSync(file), '')
  } catch {
    return undefined
  }
}

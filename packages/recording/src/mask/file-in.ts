import { notBuilt } from '../not-built.ts'
import type { Mask } from '../types/index.ts'

/** Puts demo values into a text file, where it lies. */
export function fileIn(file: string, mask: Mask): void {
  notBuilt('fileIn', file, mask)
}

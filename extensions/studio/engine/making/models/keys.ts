import { notBuilt } from '../../state/not-built.ts'
import type { BucketConfig } from '../types/media.ts'
import type { HeldKey } from '../types/model.ts'

/** Reads the keys and the person’s bucket anew. To be called before whatever depends on one. */
export async function loadKeys(): Promise<void> {
  return notBuilt('keys')
}

/** OpenRouter’s, as last read. */
export function aiKey(): HeldKey | undefined {
  return notBuilt('keys')
}

export function runwareKey(): HeldKey | undefined {
  return notBuilt('keys')
}

export function elevenKey(): HeldKey | undefined {
  return notBuilt('keys')
}

/** Where clips and sounds are uploaded: the environment’s as a whole, else the connected one. */
export function uploadsConfig(): BucketConfig | undefined {
  return notBuilt('the bucket')
}

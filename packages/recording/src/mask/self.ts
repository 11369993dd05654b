import { notBuilt } from '../not-built.ts'

/** Gives the demo person’s own profile at GitHub and Runware the demo’s fields. */
export function selfIn(object: Record<string, unknown>): Record<string, unknown> {
  return notBuilt('selfIn', object)
}

/** The fields that differ, in words. */
export function selfDiffers(object: Record<string, unknown>): string[] {
  return notBuilt('selfDiffers', object)
}

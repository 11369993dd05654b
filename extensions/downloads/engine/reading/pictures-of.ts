import { notBuilt } from '../state/not-built.ts'
import type { PageInfo } from '../types/info.ts'

/** Addresses of a link’s pictures, best first, eight at most. */
export function picturesOf(info: PageInfo): string[] {
  return notBuilt('picturesOf', info)
}

/** A video’s width by its height. */
export function shapeOf(info: PageInfo): number | undefined {
  return notBuilt('shapeOf', info)
}

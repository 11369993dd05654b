import type { LibraryItem } from '../types/item.ts'

/** An item’s sides in pixels, upright; those of most videos when they aren’t known. */
export function sizeOf({ width = 1920, height = 1080 }: LibraryItem) {
  return {
    width,
    height,
    shorter: Math.min(width, height),
    longer: Math.max(width, height),
    isWide: width >= height,
  }
}

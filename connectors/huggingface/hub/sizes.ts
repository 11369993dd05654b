/*
 * Turns the size tag of a dataset into words for a row and one of three coarse sizes that a search
 * can filter by.
 */
import type { HubItem } from './item.ts'

export const SIZE_WORDS = ['small', 'medium', 'large'] as const
type Size = (typeof SIZE_WORDS)[number]

const TAG = 'size_categories:'

/** What a dataset’s tag says of its rows. */
const SIZES = new Map<string, { words: string; size: Size }>([
  ['n<1K', { words: 'under 1K rows', size: 'small' }],
  ['1K<n<10K', { words: '1K–10K rows', size: 'small' }],
  ['10K<n<100K', { words: '10K–100K rows', size: 'medium' }],
  ['100K<n<1M', { words: '100K–1M rows', size: 'medium' }],
  ['1M<n<10M', { words: '1M–10M rows', size: 'large' }],
  ['10M<n<100M', { words: '10M–100M rows', size: 'large' }],
  ['100M<n<1B', { words: '100M–1B rows', size: 'large' }],
  ['1B<n<10B', { words: '1B–10B rows', size: 'large' }],
  ['10B<n<100B', { words: '10B–100B rows', size: 'large' }],
  ['100B<n<1T', { words: '100B–1T rows', size: 'large' }],
  ['n>1T', { words: 'over 1T rows', size: 'large' }],
])

/**
 * The first tag with the prefix decides: `size_categories:1K<n<10K` is cut to `1K<n<10K`, which is
 * small. Without such a tag, or with a range missing from the map, the result is undefined.
 */
export function sizeOf({ tags }: HubItem) {
  const tag = tags?.find((one) => one.startsWith(TAG))
  return tag === undefined ? undefined : SIZES.get(tag.slice(TAG.length))
}

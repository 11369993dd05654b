import type { MenuItem } from '../../engine/types.ts'

/** What several of an offer’s things are called: "channels". */
export function manyOf({ many, noun }: Pick<MenuItem, 'many' | 'noun'>): string {
  return many ?? noun?.[1] ?? 'things'
}

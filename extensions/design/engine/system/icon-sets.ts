export const SET_IDS = ['lucide', 'phosphor', 'material', 'tabler', 'heroicons'] as const
export type SetId = (typeof SET_IDS)[number]

export interface IconSet {
  id: SetId
  name: string
  licence: string
  style: string
  count: number
  /** SVG texts by name. */
  icons: Record<string, string>
}

/** A set that ships with the app; undefined for any other id. */
export function load(_id: string): IconSet | undefined {
  throw new Error('not here yet')
}

export function sets(): (Omit<IconSet, 'icons'> & { sample: string[] })[] {
  throw new Error('not here yet')
}

export function names(_id: string): string[] {
  throw new Error('not here yet')
}

/** The SVG text of "lucide/store"; undefined when no shipped set has it. */
export function svgOf(_ref: string): string | undefined {
  throw new Error('not here yet')
}

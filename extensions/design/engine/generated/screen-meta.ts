import type { ScreenEntry } from '../types/folder.ts'

export type ScreenMeta = Pick<ScreenEntry, 'states' | 'direction' | 'lang' | 'size'> & {
  title?: string
}

/** What a screen’s source exports about itself. */
export function screenMeta(_source: string): ScreenMeta {
  throw new Error('not here yet')
}

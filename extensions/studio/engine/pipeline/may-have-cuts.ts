import type { LibraryItem } from '../types/item.ts'

/** Whether a video is one that somebody may have cut together: none that was cut or made here. */
export function mayHaveCuts({ kind, parent, source }: LibraryItem): boolean {
  return kind === 'video' && !parent && source !== 'montage' && source !== 'made'
}

import type { LibraryItem } from './item.ts'

export interface DuplicateGroup {
  id: string
  /** The members’ ids, sorted and joined by commas. */
  key: string
  kind: 'exact' | 'near'
  /** Decided ones stay so while their members are the same. */
  status: 'open' | 'resolved' | 'dismissed'
  /** Percent. */
  similarity: number
  at: number
  members: string[]
}

export interface OpenDuplicates extends Pick<DuplicateGroup, 'id' | 'kind' | 'similarity'> {
  members: LibraryItem[]
  /** The member to keep, as Studio suggests. */
  keep: string
}

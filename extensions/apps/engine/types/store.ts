import type { InstalledView } from '#packages/engine'

/* What the store shows of every extension, and what the search and the rail answer. */

/** Something that an extension works with. */
export interface WorksItem {
  id: string
  /** A "thing" is no account: the person’s files, every app’s runs. */
  kind: 'connector' | 'helper' | 'openrouter' | 'thing'
  /** "one": any one of those marked so is enough. */
  need: 'needs' | 'one' | 'optional'
  use?: string
  /** Of a coding helper, on a page. */
  state?: 'ready' | 'not_installed'
}

/** A built-in extension in the store. */
export interface StoreEntry {
  id: string
  /** Ids of what it works with. */
  works: string[]
  /** The captions of the pictures of it. */
  peeks: string[]
}

export type InstalledCard = Pick<InstalledView, 'id' | 'name' | 'what' | 'logo' | 'state' | 'line'>

export interface StoreListing {
  apps: StoreEntry[]
  installed: InstalledCard[]
  /** Ids of the person’s own that are on. */
  local: string[]
}

/** What an extension may reach; the lists are names of functions. */
export interface StoreReach {
  /** "ours": The Tessary answers for it. */
  internet: 'ours' | boolean
  /** In words: "Your work › Recipes". */
  places: string[]
  /** How many there are. */
  functions: number
  writes: string[]
  deletes: string[]
  sends: string[]
  spends: string[]
}

export interface ExtensionPage {
  id: string
  about: string
  /** Lines of what one can ask it. */
  can: string[]
  works: WorksItem[]
  /** It comes with The Tessary. */
  ours: boolean
  reach: StoreReach
}

export interface ListedExtension {
  id: string
  name: string
  line: string
  works: string[]
  rail: 'always' | 'pinned' | 'not pinned'
}

export interface FoundAnswer {
  /** The words as they came. */
  q: string
  /** In the store’s order. */
  ids: string[]
}

export type RailAction = 'pin' | 'unpin' | 'move'

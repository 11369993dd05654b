import type { Manifest } from '#packages/extension-sdk/src/types.ts'
import type { Door } from './door.ts'
import type { AppRecord } from './kit.ts'

/** What the person reads before switching an extension on. */
export interface Declares {
  functions: { name: string; says: string; tier: string; effect: string[] }[]
  offers: { item: string; label: string }[]
  /** One line in words for each folder: "Your work › Recipes". */
  folders: string[]
  /** It may reach the internet. */
  network: boolean
  screen: boolean
  /** "GET /path", "POST /path". */
  routes: string[]
}

export type InstalledState = 'refused' | 'off' | 'starting' | 'on' | 'stopped'

/** One installed extension as the person sees it. */
export interface InstalledView {
  id: string
  name: string
  what: string
  logo: string
  group: string
  folder: string
  state: InstalledState
  /** Why it is refused or stopped, or what happened at its last start. */
  line?: string
  /** Null when a refused folder declared nothing. */
  declares: Declares | null
  /** The hash that a switch-on must carry; empty for a refused folder. */
  read: string
  version?: string
}

/** The extensions that the person installed. */
export interface InstalledExtensions {
  /** The extensions folder. */
  root: string
  /** Reads the folder again; running ones stay as they are. */
  look(): Promise<InstalledView[]>
  /** By name. */
  list(): InstalledView[]
  /** Throws 403 when the folder isn’t what was read, 404 for an unknown id. */
  on(id: string, read: string): Promise<InstalledView>
  off(id: string, options?: { quiet?: boolean }): Promise<InstalledView | undefined>
  startAgain(id: string): Promise<InstalledView>
  /** Switches it off and moves its folder to the trash. */
  remove(id: string): Promise<void>
  pid(id: string): number | undefined
}

export type InstalledApp = AppRecord & InstalledExtensions

/** How one of the person’s own extensions runs. */
export interface LocalView {
  state: 'starting' | 'on' | 'stopped' | 'off'
  line?: string
  /** One line for each function that could not be registered. */
  left: string[]
  screen: boolean
  routes: string[]
}

export type Declaration =
  { ok: true; manifest: Manifest; files: string[] } | { ok: false; line: string }

/** What the engine asks of the person’s own extensions. */
export interface OwnExtensions {
  /** Whether one with this id runs, also one that can’t be pinned. */
  runs(id: string): boolean
  /** The folders in which they lie. */
  places(): string[]
}

/** The extensions that the person writes, each in a folder of their own. */
export interface LocalExtensions {
  /** Answers once the start has ended, whichever way; a later start of the same id wins. */
  start(id: string, dir: string, name: string, manifest: Manifest): Promise<LocalView>
  /** Answers once it has ended, with what it saves last. */
  stop(id: string): Promise<void>
  view(id: string): LocalView
  /** The names it has in the registry. */
  functions(id: string): string[]
  pid(id: string): number | undefined
  routes(door: Door): void
  close(): void
}

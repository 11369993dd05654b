import { TessaryError } from '#packages/contracts'
import type { StorageDeclaration } from '#packages/store'
import type { InstalledView } from '../types/extensions.ts'
import type { Screened } from './answer-screen.ts'
import type { Child } from './child.ts'
import { type Host, hostOf, sentence } from './host.ts'
import type { Reading } from './read-folder.ts'

export const FIXES = {
  on: 'Switch it on in Settings › Apps.',
  start: 'Start it again in Settings › Apps.',
}

/** One folder of the extensions folder. */
export interface Item extends Reading, Screened {
  id: string
  dir: string
  host: Host
  child?: Child
  /** The start under way; whatever ends or replaces it takes it away. */
  start?: symbol
  /** The end of the child before, which may still save something. */
  ending?: Promise<void>
  /** Its removal, while it is under way. */
  removal?: Promise<void>
  /** What it opened in the store, for as long as the engine runs. */
  storage?: StorageDeclaration
}

export function itemOf(id: string, dir: string, reading: Reading): Item {
  const item: Item = {
    id,
    dir,
    ...reading,
    host: hostOf(id, () => ({ ...item.view, child: item.child }), FIXES),
  }
  return item
}

/** It keeps its child, its functions or its place while the folder is read again. */
export function isStarted(item: Item | undefined): item is Item {
  return item !== undefined && ['starting', 'on', 'stopped'].includes(item.view.state)
}

export function show(item: Item, state: InstalledView['state'], line?: string) {
  const { line: _, ...view } = item.view
  item.view = { ...view, state, ...(line ? { line } : {}) }
}

export function cantSwitchOn({ view }: Item, why: string) {
  return new TessaryError(`${view.name} can’t be switched on: ${sentence(why)}`, { status: 403 })
}

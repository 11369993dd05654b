import { badInput, missing } from '#packages/contracts'
import { setupOf } from '#packages/engine'
import { apps } from '../bound.ts'
import type { RailAction } from '../types/store.ts'
import { extensionHere } from './extensions-here.ts'

/** Changes the rail’s pins and answers them, first to last; `position` counts from 1. */
export function rail(action: RailAction, id: string, position?: number): string[] {
  const extension = extensionHere(id)
  if (!extension) throw missing(`There is no extension called “${id}”.`)
  const { name } = extension
  if (extension.rail === 'fixed') throw badInput(`${name} is always on the rail.`)
  if (extension.rail === 'hidden') throw badInput(`${name} can’t go on the rail.`)

  const before = pinsNow()
  if (action === 'move' && !before.includes(id)) {
    throw badInput(`${name} isn’t on your rail. Pin it first.`)
  }
  const pins = before.filter((pin) => pin !== id)
  if (action !== 'unpin') {
    const index = position === undefined ? pins.length : Math.round(position) - 1
    pins.splice(Math.max(0, index), 0, id)
  }

  const { e, kept } = apps()
  kept.set('setup', { ...setupOf(e.store), pins })
  e.events.emit({ kind: 'setup' })
  return pins
}

/** Those that are here and can be pinned. One that isn’t now keeps its place until the next change. */
export function pinsNow(): string[] {
  const { pins } = setupOf(apps().e.store)
  if (!Array.isArray(pins)) return []
  return pins.filter((id) => extensionHere(id)?.rail === 'pinnable')
}

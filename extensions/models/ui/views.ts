import type { EngineEvent } from '#packages/contracts'
import { type Reading, routeOf, useRead } from '#packages/ui'
import type { LibraryView } from '../engine/types.ts'

/** Models, accounts or who does the work changed. */
export function changesModels(event: EngineEvent): boolean {
  if (event.kind !== 'app') return event.kind === 'setup'
  return event.app === 'models' || event.app === 'services'
}

export function useLibrary(): Reading<LibraryView> {
  return useRead('/models/library', changesModels)
}

/** Ids hold slashes. */
export function placeOfModel(id: string): string {
  return routeOf(id)
}

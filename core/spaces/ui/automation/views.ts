import { useRead } from '#packages/ui'
import type { AutomationThread } from '../../engine/types.ts'
import { changesSpaces, pathOf } from '../views.ts'

/** An automation by its name, or one that is being set up by its session. */
export type AutomationPlace = { name: string } | { session: string }

export function useAutomation(space: string, place: AutomationPlace) {
  const path =
    'name' in place
      ? pathOf(space, 'automations', place.name, 'thread')
      : pathOf(space, 'setup', place.session)
  return useRead<AutomationThread>(path, changesSpaces)
}

/** The place that a route names: "<space>/automation/<name>", "<space>/setup/<session>". */
export function placeIn(page: string | undefined, what: string | undefined) {
  if (what === undefined) return undefined
  if (page === 'automation') return { name: what }
  return page === 'setup' ? { session: what } : undefined
}

import type { Session } from '#packages/sessions'
import type { FeatureState } from '../types/feature-state.ts'

/** The apps that list each of their sessions among the things. */
const LISTED = ['chat', 'code', 'design']

/**
 * Whether a session’s app still shows it. What was deleted there keeps its session for an Undo, and
 * is nothing to phones meanwhile.
 */
export function isShown({ e }: FeatureState, { id, app, kind, parent, gone }: Session): boolean {
  if (gone) return false
  const isListed = app === kind && LISTED.includes(app)
  if (isListed && e.store.declared().some((owner) => owner.id === app && owner.things)) {
    // A design’s options have sessions of their own: "<design>~…".
    return e.things.get(`${app}:${id.split('~')[0]}`) !== undefined
  }
  const isInSpace = app === 'spaces' && parent !== undefined
  return !isInSpace || e.spaces.names().some((space) => space.id === parent)
}

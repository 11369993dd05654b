import type { Space, SpaceRow } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'

/** The space that a function’s input names, by its id or its name. */
export function find(_space: string): SpaceRow | undefined {
  return notHereYet('find')
}

export function row(_id: string): SpaceRow | undefined {
  return notHereYet('row')
}

export function make(_name: string, _topic = '', _seed?: string): Space {
  return notHereYet('make')
}

export function edit(
  _space: Space,
  _changes: Partial<Pick<Space, 'name' | 'topic' | 'seed'>>,
): Space {
  return notHereYet('edit')
}

/** Its last change is now. */
export function touch(_space: string): void {
  notHereYet('touch')
}

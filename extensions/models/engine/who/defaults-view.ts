import type { RoleDefault } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { DefaultsView, WorkRow } from '../types.ts'

export function rowOf(_row: RoleDefault): WorkRow {
  return notHereYet('rowOf')
}

/** Looks at the helpers first. */
export async function defaultsView(): Promise<DefaultsView> {
  return notHereYet('defaultsView')
}

import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

export function renameScreen(_project: DesignProject, _screen: string, _name: string): VersionRow {
  throw new Error('not here yet')
}

/** Takes a screen out, with its layouts for every target. */
export function removeScreen(_project: DesignProject, _screen: string): VersionRow {
  throw new Error('not here yet')
}

/** Drops a screen’s own layout for a target, so that it uses the shared one there. */
export function useSharedLayout(
  _project: DesignProject,
  _screen: string,
  _target: string,
): VersionRow {
  throw new Error('not here yet')
}

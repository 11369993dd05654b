import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

import type { GivenFile } from './fonts.ts'

export async function addDropped(
  _project: DesignProject,
  _files: GivenFile[],
): Promise<VersionRow> {
  throw new Error('not here yet')
}

/** Gives an asset another name or description. */
export function describe(
  _project: DesignProject,
  _file: string,
  _words: { name?: string; about?: string },
): VersionRow {
  throw new Error('not here yet')
}

/** Takes an asset out. `still` names the screens that show it. */
export function takeOut(
  _project: DesignProject,
  _file: string,
): { v: VersionRow; still: string[] } {
  throw new Error('not here yet')
}

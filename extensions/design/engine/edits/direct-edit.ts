import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

export type ElementEdit = {
  /** "screens/Home.tsx:12:5", as the live frame reports it. */
  at: string
  value: string | number | boolean
} & ({ field: 'words' } | { field: 'prop'; prop: string })

/** Changes the words or one prop of an element on a screen. */
export async function directEdit(_project: DesignProject, _edit: ElementEdit): Promise<VersionRow> {
  throw new Error('not here yet')
}

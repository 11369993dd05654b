import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** Replaces a sample content file, such as "products". */
export async function setContent(
  _project: DesignProject,
  _file: string,
  _value: unknown,
): Promise<VersionRow> {
  throw new Error('not here yet')
}

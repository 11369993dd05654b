import type { DrawAsk, DrawWork } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

export interface Requested {
  /** The drawer’s words. */
  said: string
  /** Ids of the screens that the change reaches. */
  screens: string[]
  /** Absent when nothing changed. */
  v?: VersionRow
  /** Why the request needs more than its scope. */
  wider?: string
  /** It was answered in words instead. */
  answer?: string
}

/** Has a request drawn into a design, as its next version. */
export async function request(
  _project: DesignProject,
  _ask: DrawAsk,
  _work: DrawWork,
): Promise<Requested> {
  throw new Error('not here yet')
}

import { notBuilt } from '../../state/not-built.ts'
import type { AttachmentRef } from '../types/records.ts'

/** What an id names, or "@3.1" in a project: the newest finished version’s. Throws 400. */
export function refOfId(raw: string, project?: string): AttachmentRef {
  return notBuilt('references', raw, project)
}

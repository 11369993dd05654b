import type { TriggerEvent } from '#packages/workflow'
import { notBuilt } from '../../not-built.ts'
import type { DocumentItem } from '../../types/events.ts'

/** Reads what lies in Documents, without holding up the start: what is there already raises nothing. */
export async function knowDocuments(): Promise<void> {
  return notBuilt('knowing what lies in Documents')
}

/** Looks at paths from Documents that changed; at all of it without any. */
export function documentsChanged(paths: string[]) {
  notBuilt('hearing what changes in Documents', paths)
}

export function forgetDocuments() {
  notBuilt('forgetting what lies in Documents')
}

/** The files that fit one of the whens and were changed since, the oldest first. */
export async function documentsFor(whens: TriggerEvent[], since = 0): Promise<DocumentItem[]> {
  return notBuilt('the files that an automation listens to', whens, since)
}

/** The one that was changed last. */
export async function newestDocument(when: TriggerEvent): Promise<DocumentItem | undefined> {
  return notBuilt('the newest file that an automation listens to', when)
}

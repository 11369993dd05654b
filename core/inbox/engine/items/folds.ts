import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

/** The label that a story id of the form "fold:<label>" names. */
export function labelOfId(_id: string): string | undefined {
  return notHereYet('labelOfId')
}

/** The newest first; `section` null for those in none. */
export function foldedUnder(
  _label: string,
  _options?: { open?: boolean; section?: string | null },
): InboxItem[] {
  return notHereYet('foldedUnder')
}

/** By label, each the newest first. */
export function openFolds(): Map<string, InboxItem[]> {
  return notHereYet('openFolds')
}

/** What an automation folded, or "you". */
export function foldedBy(_by: string): InboxItem[] {
  return notHereYet('foldedBy')
}

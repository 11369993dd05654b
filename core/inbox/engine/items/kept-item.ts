import { present } from '#packages/contracts'
import type { InboxItem, KeptItem } from '../types.ts'

/** An item as it is handed back to the reader it came from. */
export function keptItem({ ref, thread, link, text, kind, from, people }: InboxItem): KeptItem {
  const word = kind === 'app' ? 'message' : kind
  return { id: ref, thread, link, text, kind: word, from, ...present({ people }) }
}

import type { Thing } from '#packages/contracts'
import type { LibraryItem } from '../types/item.ts'

/** An item as other apps find it. */
export function thingOf({ id, kind, title = '', at, from }: LibraryItem): Thing {
  return {
    id: `studio:${id}`,
    app: 'studio',
    kind: kind === 'dataset' ? 'file' : kind,
    title,
    open: `#/studio/item/${id}`,
    at,
    ...(from ? { from: { app: from.app ?? 'studio', label: from.label } } : {}),
    spaces: [],
  }
}

import { notBuilt } from '../state/not-built.ts'
import type { LibraryItem } from '../types/item.ts'
import type { EditRequest } from '../types/tool.ts'

/** The same for the editor: its fields are those of an `EditRequest`, unchecked. */
export function editRequest(
  item: LibraryItem,
  asked: Partial<Record<keyof EditRequest, unknown>>,
): EditRequest {
  return notBuilt('editRequest', item, asked)
}

import { duplicateGroups } from '../actions/duplicates.ts'
import type { DuplicatesView } from '../types/view.ts'
import { itemView, viewContext } from '../views/item-view.ts'

/** The groups of duplicates that wait for the person. */
export function duplicatesView(): DuplicatesView[] {
  const context = viewContext()
  return duplicateGroups().map(({ members, ...group }) => ({
    ...group,
    items: members.map((item) => itemView(item, context)),
  }))
}

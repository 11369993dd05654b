import { conversationOf } from '../conversations/thread.ts'
import type { FoundItem } from './items.ts'

/**
 * Notifications and mentions as one list. Where someone’s words are there, a notification about the
 * same conversation says nothing more; one about the repository does, whatever else was said in it.
 */
export function together(notifications: FoundItem[], mentions: FoundItem[]): FoundItem[] {
  const all = [...notifications, ...mentions]
  const isNotice = ({ item }: FoundItem) => item.id.startsWith('notification:')
  const spoken = new Set(all.filter((each) => !isNotice(each)).map(({ item }) => item.thread))
  const ids = new Set<string>()
  return all.filter((each) => {
    const { id, thread } = each.item
    if (ids.has(id) || (isNotice(each) && conversationOf(thread) && spoken.has(thread)))
      return false
    ids.add(id)
    return true
  })
}

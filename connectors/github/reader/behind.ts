import type { KeptItem, MessagePerson } from '#packages/engine'
import type { GitHubPerson } from '../client/kept.ts'
import { askBehind, knownAuthor } from '../conversations/behind.ts'
import { each } from '../conversations/person.ts'
import { conversationOf, isPullLink, issuePath, pullPath } from '../conversations/thread.ts'
import { NAMES_YOU, reasonOf, YOURS } from '../notifications/reasons.ts'
import { aboutYou, attributed } from './attribute.ts'
import { ownPerson } from './own-person.ts'

interface Who {
  from: MessagePerson
  people?: MessagePerson[]
}

/** Who is behind an item that the Inbox kept; null when GitHub names nobody. */
export async function whoIsBehind(item: KeptItem): Promise<Who | null> {
  const { id, thread, link, text, from, people } = item
  const conversation = conversationOf(thread)
  if (!conversation) return null
  const sender = from.id ? { ...from, handle: from.handle ?? `@${from.id}` } : undefined
  if (id.startsWith('issue:')) return sender ? { from, people: [sender] } : null

  const isNotice = id.startsWith('notification:')
  const reason = isNotice ? reasonOf(text) : undefined
  const you = async () => (item.you?.id ? (item.you as GitHubPerson) : await ownPerson())
  if (people?.length === 0) {
    return (YOURS.has(reason ?? '') && aboutYou(from, await you())) || null
  }
  if (people && NAMES_YOU.has(reason ?? '')) {
    const reader = await you()
    const [first, ...rest] = people
    if (reader) return { from, people: each([first, reader, ...rest]) }
  }

  const path = isPullLink(link) ? pullPath(conversation) : issuePath(conversation)
  if (!isNotice) {
    if (!sender) return null
    const author = knownAuthor(thread) ?? (await askBehind(thread, path, { strict: true }))?.author
    return { from, people: each([sender, author]) }
  }
  const behind = await askBehind(thread, path, { strict: true })
  return attributed(from, { behind, reason, you: await you() })
}

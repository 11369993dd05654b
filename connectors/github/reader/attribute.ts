import { present } from '#packages/contracts'
import type { MessagePerson, ReaderItem } from '#packages/engine'
import type { Behind, GitHubPerson } from '../client/kept.ts'
import { askBehind, knownAuthor } from '../conversations/behind.ts'
import { each, isLogin } from '../conversations/person.ts'
import { ASKS_YOU, YOURS } from '../notifications/reasons.ts'
import type { FoundItem } from './items.ts'

/** Works out who is behind the items that don’t say it; `you` is the person. */
export async function attribute(
  found: FoundItem[],
  you: GitHubPerson | undefined,
): Promise<ReaderItem[]> {
  const items: ReaderItem[] = []
  for (const { item, asks } of found) {
    if (!asks) {
      items.push(item)
    } else if (asks.path) {
      const behind = await askBehind(item.thread, asks.path)
      const isOver = behind?.over && ASKS_YOU.has(asks.reason ?? '')
      const who = attributed(item.from, { behind, reason: asks.reason, you })
      items.push(present({ ...item, ...who, over: isOver ? behind.over : undefined }) as ReaderItem)
    } else {
      items.push({ ...item, people: each([...(item.people ?? []), knownAuthor(item.thread)]) })
    }
  }
  return items
}

/** Who a notification is from and who is behind it, as far as its reason and conversation tell. */
export function attributed(
  from: MessagePerson,
  about: { behind: Behind | undefined; reason: string | undefined; you: GitHubPerson | undefined },
): { from: MessagePerson; people?: MessagePerson[] } {
  const { behind, reason, you } = about
  const candidates = behind ? candidatesOf(reason, behind) : []
  const other = candidates.find(({ id }) => !isLogin(id, you?.id))
  if (other) return { from: other, people: each([other, ...candidates]) }
  return (YOURS.has(reason ?? '') && aboutYou(from, you)) || { from }
}

/** Of something of the person’s, when nobody else had a hand in it. */
export function aboutYou(from: MessagePerson, you: GitHubPerson | undefined) {
  return you && { from: from.id ? from : you, people: [you] }
}

/** Those who may have caused a notification, the likeliest first. */
function candidatesOf(
  reason: string | undefined,
  { author, reviewers, assignees, closer }: Behind,
): GitHubPerson[] {
  switch (reason) {
    case 'review_requested':
    case 'approval_requested':
      return each([author, ...reviewers])
    case 'assign':
      return each([author, ...assignees])
    case 'author':
    case 'state_change':
      return each([closer, author])
    default:
      return each([author])
  }
}

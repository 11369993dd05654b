import { present } from '#packages/contracts'
import type { MessagePerson } from '#packages/engine'
import type { SentryIssue, SentryUser } from '../client/types.ts'

/** Who an issue is about: who wrote its newest note, then whom it is assigned to. */
export function peopleOf({ activity = [], assignedTo }: SentryIssue): MessagePerson[] {
  const newest = activity
    .filter(({ type, user }) => type === 'note' && user)
    .toSorted((a, b) => (b.dateCreated ?? '').localeCompare(a.dateCreated ?? ''))[0]
  const author = personOf(newest?.user)
  const assignee = assignedTo?.type === 'user' ? personOf(assignedTo) : undefined
  return [author, assignee?.id === author?.id ? undefined : assignee].flatMap(
    (person) => person ?? [],
  )
}

function personOf(user: SentryUser | null | undefined): MessagePerson | undefined {
  const id = String(user?.id ?? '').trim()
  if (!user || !id) return undefined
  const { name, username, email, avatar, avatarUrl } = user
  const [called = id] = [name, username, email].flatMap((each) => each?.trim() || [])
  const pic = avatar?.avatarType === 'letter_avatar' ? '' : avatar?.avatarUrl || avatarUrl
  return present({
    name: called,
    id,
    email: email || undefined,
    pic: pic?.startsWith('https://') ? pic : undefined,
  })
}

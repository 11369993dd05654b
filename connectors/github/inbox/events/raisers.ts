import type { Detail, PullDetail } from '../../conversations/detail.ts'
import { isLogin, personOf } from '../../conversations/person.ts'
import { pullState } from '../../conversations/state.ts'
import { labelNames } from '../../issues/rows.ts'
import { eventFields, loginOf } from './event-fields.ts'
import { type EventItem, noticeReason, type You } from './event-item.ts'
import { happened } from './happened.ts'

/*
 * Whether a message is an event: undefined is no, an empty record "only a read can tell", anything
 * else the event’s fields. `read` is left out when nobody asked GitHub.
 */
type Raiser = (
  item: EventItem,
  you: You | undefined,
  read?: Detail | null,
) => Record<string, unknown> | undefined

/** An issue or pull request was opened: the first that is heard of it. */
export function opened(story: 'pull' | 'issue'): Raiser {
  return (item, you, read) =>
    item.story === story && item.opens ? eventFields(item, you, read) : undefined
}

/** The person’s review is asked. */
export const reviewRequested: Raiser = (item, you, read) => {
  const { story, people = [] } = item
  const pull = read?.kind === 'pull' ? read : undefined
  if (noticeReason(item) !== 'review_requested' || story !== 'pull' || isOver(item, pull)) {
    return undefined
  }
  const me = loginOf(you, read)
  const { requested_reviewers: reviewers, requested_teams: teams = [] } = pull?.subject ?? {}
  const logins = reviewers?.map(({ login }) => login) ?? people.slice(1).map(({ id }) => id)
  const isNobodyNamed = reviewers ? reviewers.length + teams.length === 0 : people.length === 0
  const isYou = isNobodyNamed || !me || logins.some((login) => isLogin(login, me))
  return eventFields(item, you, read, {
    filters: { you: isYou },
    fields: { reviewer: { name: you?.name, login: me, you: isYou } },
  })
}

function isOver({ over }: EventItem, pull: PullDetail | undefined) {
  return Boolean(over) || (pull && ['merged', 'closed'].includes(pullState(pull.subject)))
}

/** A label was put on an issue. */
export const labeled: Raiser = (item, you, read) => {
  if (item.story !== 'issue') return undefined
  if (!read) return {}
  const added = happened('labeled', item, read) ?? []
  const newest = added.at(-1)
  if (!newest) return undefined
  return eventFields(item, you, read, {
    by: newest.actor,
    filters: { label: labelNames(added.flatMap(({ label }) => label ?? [])) },
    fields: { label: newest.label?.name },
  })
}

/** An issue was assigned to someone. */
export const assigned: Raiser = (item, you, read) => {
  if (item.story !== 'issue') return undefined
  const isByReason = noticeReason(item) === 'assign'
  if (!read) return isByReason || (item.after !== undefined && !item.opens) ? {} : undefined

  const me = loginOf(you, read)
  const assignments = happened('assigned', item, read)
  if (!assignments && isByReason) {
    return eventFields(item, you, read, {
      filters: { you: true },
      fields: { assignee: { name: you?.name ?? me ?? 'you', login: me, you: true } },
    })
  }
  const toYou = assignments?.findLast(({ assignee }) => isLogin(assignee?.login, me))
  const assignment = toYou ?? assignments?.at(-1)
  if (!assignment) return undefined
  const isYou = assignment === toYou
  const { name, id: login } = personOf(assignment.assignee) ?? { name: 'someone' }
  return eventFields(item, you, read, {
    by: assignment.actor,
    filters: { you: isYou },
    fields: { assignee: { name, login, ...(isYou && { you: true }) } },
  })
}

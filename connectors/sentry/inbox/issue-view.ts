import { present } from '#packages/contracts'
import type { InboxView, ViewItem, ViewStore } from '#packages/engine'
import type { SentryIssue } from '../client/types.ts'
import { raised } from '../issues/event.ts'
import { eventCount } from '../issues/row.ts'
import type { IssueRead } from '../reader/detail.ts'
import { BACK } from '../reader/items.ts'
import { eventView } from './event-view.ts'
import { issuePresses } from './issue-presses.ts'
import { timeIn } from './time-in.ts'

/** Sentry’s words for how an issue stands, as the window shows them. */
const STATUSES = new Map([
  ['regressed', 'Regressed'],
  ['escalating', 'Escalating'],
  ['new', 'New'],
  ['ongoing', 'Ongoing'],
  ['resolved', 'Resolved'],
  ['ignored', 'Archived'],
  ['archived_until_escalating', 'Archived'],
  ['archived_until_condition_met', 'Archived'],
  ['archived_forever', 'Archived'],
  ['unresolved', 'Unresolved'],
])

/** An issue: as it is now, or what the Inbox kept of it when it couldn’t be read. */
export function sentryView(item: ViewItem, store: ViewStore): InboxView {
  const read = store.read as IssueRead | null | undefined
  const back = store.story.filter(({ id }) => id.includes(BACK)).map(({ at }) => at)
  const common = { origin: 'sentry', kind: 'issue', back }
  if (!read?.issue?.id) return { ...common, ...keptView(item, store.story, back.length > 0) }

  const { issue, event } = read
  const tagged = (key: string) => event?.tags?.find((tag) => tag.key === key)?.value
  return present({
    ...common,
    short: issue.shortId ?? '',
    project: issue.project?.slug ?? item.place,
    title: issue.title ?? '',
    value: (event && raised(event)?.value) || issue.metadata?.value || undefined,
    culprit: issue.culprit || undefined,
    level: issue.level || 'error',
    status: statusOf(issue),
    events: eventCount(issue),
    users: issue.userCount ?? 0,
    firstSeen: timeIn(issue.firstSeen),
    lastSeen: timeIn(issue.lastSeen),
    release: tagged('release') ?? undefined,
    environment: tagged('environment') ?? undefined,
    assigned: assignedIn(issue, store),
    byDay: byDay(issue),
    event: event ? eventView(event) : null,
    whole: true,
    presses: issuePresses(read),
    ...peopleToPick(read, store),
  })
}

function keptView(item: ViewItem, story: ViewItem[], isBack: boolean) {
  const first = story[0] ?? item
  const newest = story.at(-1) ?? item
  const [short = '', ...title] = (first.subject ?? item.subject ?? '').split(' ')
  return {
    short,
    project: item.place,
    title: title.join(' '),
    level: '',
    status: isBack ? 'Regressed' : '',
    ...countsIn(newest.text),
    firstSeen: first.at,
    lastSeen: newest.at,
    byDay: null,
    event: null,
    whole: false,
  }
}

/** The counts that the reader wrote at the end of an item’s text; a title may hold such words too. */
function countsIn(text: string) {
  const counts = [...text.matchAll(/(\d+) events?, (\d+) (?:people|person)/g)].at(-1)
  return { events: Number(counts?.[1] ?? 0), users: Number(counts?.[2] ?? 0) }
}

function statusOf({ substatus, status }: SentryIssue) {
  const word = substatus || status || ''
  return STATUSES.get(word) ?? word
}

function assignedIn({ assignedTo }: SentryIssue, { face }: ViewStore) {
  if (assignedTo?.type !== 'user' || !assignedTo.name) return undefined
  return present({ name: assignedTo.name, pic: face(assignedTo.id) })
}

function byDay({ stats }: SentryIssue) {
  const days = stats?.['30d'] ?? stats?.['14d']
  return days?.map(([seconds, n]) => ({ at: seconds * 1000, n })) ?? null
}

/** Whom the person can assign the issue to. */
function peopleToPick({ members, refused }: IssueRead, { face }: ViewStore) {
  const people = members?.flatMap(({ user, name, email }) => {
    if (!user?.id) return []
    const id = String(user.id)
    const who = present({ name: user.name || name || email || 'someone', pic: face(id) })
    return { id: `user:${id}`, who }
  })
  return present({
    people,
    peopleSaid: refused
      ? 'Sentry didn’t let Inbox read your organization’s members: give your token Read for Member in Sentry, then open it again.'
      : undefined,
  })
}

import type { DeclaredEvent } from '#packages/engine'
import { assigned, labeled, opened, reviewRequested } from './raisers.ts'

const IN = 'a repository, as acme/web'
const YOU = 'true or false: whether you have a part in it'
const LABEL = 'a label, by its name'
const BY = 'a person, by their login'

const MESSAGE = {
  title: 'text',
  number: 'number',
  text: 'text',
  by: 'person',
  place: 'place',
  link: 'link',
  at: 'time',
  thread: 'key',
}
const COMMON = { ...MESSAGE, repo: 'text' }
const ISSUE = { ...COMMON, labels: 'list', state: 'text', assignees: 'list', milestone: 'text' }
const PULL = {
  ...COMMON,
  labels: 'list',
  state: 'text',
  reviewers: 'list',
  checks: 'text',
  files: 'list',
  branch: 'text',
  assignees: 'list',
}
const SHAPES = {
  assignees: 'a list of {login, you}',
  reviewers: 'a list of {login, state}',
  files: 'a list of {filename, status, additions, deletions, patch}',
  checks: 'passed, failed or running',
}

type Raises = NonNullable<DeclaredEvent['raises']>

/** What automations of the Inbox can listen to. */
export const events: Record<string, DeclaredEvent> = Object.fromEntries(
  [
    event('pull_request.opened', 'a new pull request', PULL, opened('pull')),
    event(
      'pull_request.review_requested',
      'a review asked of you',
      { ...PULL, reviewer: 'person' },
      reviewRequested,
    ),
    event('issue.opened', 'a new issue', ISSUE, opened('issue')),
    event('issue.labeled', 'a label put on an issue', { ...ISSUE, label: 'text' }, labeled),
    event('issue.assigned', 'an issue assigned', { ...ISSUE, assignee: 'person' }, assigned),
    event('comment', 'a new comment on an issue or pull request', MESSAGE),
    event('mention', 'a mention of you', MESSAGE),
  ].map((declared) => [`github.${declared.kind}`, declared]),
)

function event(
  kind: string,
  words: string,
  fields: Record<string, string>,
  raises?: (...given: Parameters<typeof reviewRequested>) => Record<string, unknown> | undefined,
): DeclaredEvent {
  const shapes = Object.entries(SHAPES).filter(([name]) => Object.hasOwn(fields, name))
  return {
    origin: 'github',
    kind,
    words,
    fields,
    shapes: Object.fromEntries(shapes),
    filters: raises ? { in: IN, by: BY, label: LABEL, you: YOU } : { in: IN, by: BY },
    // The Inbox hands over what the reader gave it.
    ...(raises && { raises: raises as unknown as Raises }),
  }
}

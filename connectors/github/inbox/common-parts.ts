import type { Detail } from '../conversations/detail.ts'
import { assigneesOf } from '../conversations/state.ts'
import { labelNames } from '../issues/rows.ts'
import { choicesOf } from './choices.ts'
import { entriesOf } from './entries.ts'
import { type Drawing, whoOf } from './who.ts'

/** What the views of issues and pull requests share. */
export function commonParts(detail: Detail, drawing: Drawing) {
  const { kind, repo, number, subject, timeline } = detail
  return {
    origin: 'github',
    kind,
    repo,
    number,
    title: subject.title ?? '',
    author: whoOf(subject.user, drawing),
    assignees: assigneesOf(subject).map((user) => whoOf(user, drawing)),
    labels: labelNames(subject.labels),
    body: subject.body ?? '',
    opened: Date.parse(subject.created_at ?? ''),
    entries: entriesOf(timeline, drawing),
    whole: true,
    choices: choicesOf(detail, drawing),
  }
}

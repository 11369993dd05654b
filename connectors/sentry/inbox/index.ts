import { type DeclaredEvent, defineInbox } from '#packages/engine'
import { sentryView } from './issue-view.ts'

const ISSUE_EVENT: Pick<DeclaredEvent, 'origin' | 'filters' | 'fields'> = {
  origin: 'sentry',
  filters: { in: 'a project, as its slug', environment: 'an environment, as production' },
  fields: {
    title: 'text',
    number: 'key',
    link: 'link',
    level: 'text',
    text: 'text',
    place: 'place',
    at: 'time',
    thread: 'key',
  },
}

export const inbox = defineInbox({
  stories: {
    issue: {
      words: 'an issue and its events',
      key: 'thread',
      fresh: 'a regression: an event after it was resolved',
    },
  },
  view: sentryView,
  events: {
    'sentry.issue.new': { ...ISSUE_EVENT, kind: 'issue.new', words: 'a new issue' },
    'sentry.issue.regressed': {
      ...ISSUE_EVENT,
      kind: 'issue.regressed',
      words: 'an issue back after it was resolved',
    },
  },
})

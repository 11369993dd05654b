import { defineConnector } from '#packages/engine'
import { markOf } from '#packages/models'

export const connector = defineConnector({
  id: 'sentry',
  name: 'Sentry',
  logo: markOf('sentry', 'S', '#a3a1ab'),
  line: 'errors: issues and events',
  for: ['inbox', 'spaces', 'chat'],
  can: 'See your errors: new issues in Inbox, a project’s open issues in a space, and what broke, where and how often.',
  reads:
    'Reads your projects, issues and events. Resolves or ignores an issue only when you say yes.',
  note: 'A message’s text goes to a model only when one of your automations asks a question about it.',
  how: 'Make an auth token in Sentry settings, then paste it here.',
  effort: 2,
  also: ['sentry.io', 'errors', 'crashes', 'exceptions'],
})

import { defineOffers } from '#packages/engine'

/** A project’s page on sentry.io, which names the organization in its path or its host. */
const PROJECT_LINK = [
  '^(?:https?://)?',
  '(?:(?:[\\w-]+\\.)?sentry\\.io/organizations/([\\w-]+)|([\\w-]+)\\.sentry\\.io)',
  '/projects/([\\w.-]+)/?(?:[?#].*)?$',
].join('')

export const offers = defineOffers([
  {
    item: 'project',
    label: 'Add a Sentry project',
    chip: 'Project',
    noun: ['Sentry project', 'Sentry projects'],
    many: 'projects',
    pick: 'list',
    list: 'sentry.list_projects',
    row: { address: 'address', title: 'name', line: ['address'], tag: 'platform', group: 'org' },
    reads: 'sentry.list_issues',
    input: { project: '$address' },
    text: '{short} {title}[ in {culprit}]: {count} events, {users} people, last seen {lastSeen}, {link}',
    link: PROJECT_LINK,
    linkAddress: '{1}{2}/{3}',
    card: 'Its open issues: what broke, how often, for how many people, and where',
    typed: 'organization/project, as in acme/web',
    hint: 'Its open issues are read now, and again on each refresh.',
  },
])

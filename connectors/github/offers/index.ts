import { defineOffers, type SpaceOffer } from '#packages/engine'

const GITHUB = '^(?:https?://)?(?:www\\.)?github\\.com/'
const REST = '/?(?:[?#].*)?$'

/** A repository is picked in the same way whatever a space takes of it. */
const PICK_REPO = {
  many: 'repositories',
  pick: 'list',
  list: 'github.repos',
  listInput: { count: 100 },
  row: {
    address: 'name',
    line: ['about'],
    when: 'pushed',
    tag: 'language',
    private: 'private',
    group: 'owner',
  },
  other: {
    input: 'owner',
    label: 'Another owner…',
    placeholder: 'An organisation or a person on GitHub',
  },
} satisfies Partial<SpaceOffer>

export const offers = defineOffers([
  {
    ...PICK_REPO,
    item: 'repo',
    label: 'Add a repository',
    chip: 'Repository',
    noun: ['GitHub repository', 'GitHub repositories'],
    reads: 'github.read',
    input: { link: '$address' },
    link: `${GITHUB}([\\w.-]+)/([\\w.-]+?)(?:\\.git)?(?:(/blob/[^?#]+)|/[^?#]*)?${REST}`,
    linkAddress: '{1}/{2}{3}',
    card: 'Its README, files and recent activity',
    typed: 'github.com/owner/name, or owner/name',
    hint: 'Each one’s README, files and recent activity are read now, and again on each refresh.',
  },
  {
    item: 'issue',
    label: 'Add an issue or pull request',
    chip: 'Issue',
    noun: ['GitHub issue', 'GitHub issues'],
    many: 'issues',
    pick: 'search',
    list: 'github.search',
    listInput: { kind: 'issues', count: 20 },
    row: {
      address: '{repo}/issues/{number}',
      title: '{repo}#{number}',
      line: ['title', 'state'],
      when: 'updated',
    },
    reads: 'github.read',
    input: { link: '$address' },
    link: `${GITHUB}([\\w.-]+)/([\\w.-]+)/(issues|pull)s?/(\\d+).*$`,
    linkAddress: '{1}/{2}/{3}/{4}',
    card: 'What it says, its comments, state and reviews',
    typed: 'Its link on GitHub',
    hint: 'It and its comments are read now, and again on each refresh.',
  },
  {
    ...PICK_REPO,
    item: 'releases',
    label: 'Add a repository’s releases',
    chip: 'Releases',
    noun: ['GitHub repository’s releases', 'GitHub repositories’ releases'],
    reads: 'github.list_releases',
    input: { repo: '$address' },
    text: '{tag}[ {name}][ ({at:day})][: {notes}]',
    // Its third group wins the link from the repository, whose pattern takes every page.
    link: `${GITHUB}([\\w.-]+)/([\\w.-]+?)/(releases)(?:/[^?#]*)?${REST}`,
    linkAddress: '{1}/{2}',
    card: 'Its releases: each one’s tag, name and notes',
    typed: 'github.com/owner/name/releases, or owner/name',
    hint: 'Its releases are read now, and again on each refresh. An automation may start on a new one.',
  },
  {
    item: 'person',
    label: 'Add a person',
    chip: 'Person',
    noun: ['GitHub person', 'GitHub people'],
    many: 'people',
    pick: 'search',
    card: 'Their recent issues, pull requests and commits',
    soon: true,
  },
  {
    item: 'project',
    label: 'Add a project board',
    chip: 'Board',
    noun: ['GitHub project board', 'GitHub project boards'],
    many: 'boards',
    pick: 'list',
    card: 'Its columns and the cards in each',
    soon: true,
  },
])

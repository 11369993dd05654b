import type { TriggerSource } from '../../graph.ts'
import { either } from '../words.ts'

const MINUTE = 60_000
const REPOSITORY = /^[\w.-]+\/[\w.-]+$/

interface SourceKind {
  /** What starts a run, in words. */
  what: string
  /** Milliseconds between two looks. */
  poll: number | null
  example: string
}

/** What a program may start on, by the word before the colon. */
const SOURCES = new Map<string, SourceKind>([
  ['slack.channel', { what: 'a new message', poll: MINUTE, example: "'slack.channel:C0123ABCD'" }],
  ['gmail.label', { what: 'a new mail', poll: 5 * MINUTE, example: "'gmail.label:INBOX'" }],
  [
    'github.repo',
    {
      what: 'a new issue or pull request',
      poll: 5 * MINUTE,
      example: "'github.repo:owner/repo'",
    },
  ],
  [
    'github.releases',
    { what: 'a new release', poll: 5 * MINUTE, example: "'github.releases:owner/repo'" },
  ],
  [
    'sentry.project',
    {
      what: 'a new issue',
      poll: 5 * MINUTE,
      example: "'sentry.project:organization/project'",
    },
  ],
  [
    'web.feed',
    { what: 'a new item', poll: 5 * MINUTE, example: "'web.feed:https://example.com/feed.xml'" },
  ],
  [
    'sheets.sheet',
    { what: 'a new row', poll: 5 * MINUTE, example: "'sheets.sheet:<the sheet's id>'" },
  ],
  ['files', { what: "a file dropped in the space's files", poll: null, example: "'files'" }],
])

/** The source that a text names, else the problem in words. */
export function sourceOf(written: string): TriggerSource | string {
  const text = written.trim()
  const colon = text.indexOf(':')
  const kind = colon < 0 ? text : text.slice(0, colon)
  const address = colon < 0 ? '' : text.slice(colon + 1).trim()
  const source = SOURCES.get(kind)
  if (!source) {
    const examples = either([...SOURCES.values()].map(({ example }) => example))
    return `when's source is one of ${examples}: write one of them in place of '${text}'`
  }
  const { what, poll } = source
  if (kind === 'files') {
    return text === 'files'
      ? { id: 'files', kind, address: null, poll, what }
      : "files takes nothing after it: write source: 'files'"
  }
  return (
    addressProblem(text, kind, address, source) ?? {
      id: `${kind}:${address}`,
      kind,
      address,
      poll,
      what,
    }
  )
}

function addressProblem(
  text: string,
  kind: string,
  address: string,
  { example }: SourceKind,
): string | undefined {
  if (address === '') {
    return `${kind} needs what it reads after the colon: write source: ${example}`
  }
  if (kind.startsWith('github.') && !REPOSITORY.test(address)) {
    return `A repository is written owner/repo: write source: '${kind}:owner/repo' in place of '${text}'`
  }
  if (kind === 'sentry.project' && !REPOSITORY.test(address)) {
    return `A Sentry project is written organization/project: write source: 'sentry.project:organization/project' in place of '${text}'`
  }
  if (kind === 'web.feed' && !/^https?:$/.test(URL.parse(address)?.protocol ?? '')) {
    return `A feed is read by its link: write source: 'web.feed:https://…' in place of '${text}'`
  }
  return undefined
}

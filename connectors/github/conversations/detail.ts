/*
 * Gathers what the Inbox shows of one issue or pull request, in up to two rounds of requests. The
 * first reads the subject, its timeline, the account and what can be picked in the repository. A
 * pull request then needs a second round for files, checks and the repository. The subject,
 * timeline and account are required, and a failure there fails the whole; the remaining reads give
 * null instead.
 */
import type { KeptItem } from '#packages/engine'
import { client } from '../client/index.ts'
import type {
  GitHubCheck,
  GitHubEvent,
  GitHubFile,
  GitHubIssue,
  GitHubLabel,
  GitHubPull,
  GitHubRepo,
  GitHubUser,
} from '../client/types.ts'
import { conversationOf, isPullLink, issuePath, pullPath, whatOf } from './thread.ts'

/** Of every list that a view needs, only the first page is read. */
export const GITHUB_DETAIL_PAGE = 100

interface CommonDetail {
  repo: string
  number: number
  /** The person’s login; empty when GitHub names nobody. */
  me: string
  /** The oldest first. */
  timeline: GitHubEvent[]
  /** What can be picked in this repository; null when it can’t be read, as all that follows. */
  labels: GitHubLabel[] | null
  assignable: GitHubUser[] | null
  files: GitHubFile[] | null
  checks: GitHubCheck[] | null
  repository: GitHubRepo | null
}

/**
 * `kind` tells which type `subject` has.
 */
export type PullDetail = CommonDetail & { kind: 'pull'; subject: GitHubPull }
export type IssueDetail = CommonDetail & { kind: 'issue'; subject: GitHubIssue }

/** An issue or pull request as it is now, for the Inbox’s view of it. */
export type Detail = PullDetail | IssueDetail

const PER_PAGE = `per_page=${GITHUB_DETAIL_PAGE}`

/**
 * Null when the thread names no single issue or pull request, such as one about a whole
 * repository.
 */
export async function detailOf({ thread, link }: KeptItem): Promise<Detail | null> {
  const conversation = conversationOf(thread)
  if (!conversation) return null
  const { repo, number } = conversation
  // The thread "owner/name#7" looks the same for both kinds, so the link decides; without one it
  // counts as an issue.
  const isPull = isPullLink(link)
  const what = whatOf(conversation)
  // The timeline is asked by the issue path even for a pull request, as GitHub keeps it there.
  const [subject, timeline, { login: me = '' }, labels, assignable] = await Promise.all([
    client.call<GitHubPull & GitHubIssue>((isPull ? pullPath : issuePath)(conversation), { what }),
    client.call<unknown>(`${issuePath(conversation)}/timeline?${PER_PAGE}`, { what }),
    client.user(),
    listOrNull<GitHubLabel>(`repos/${repo}/labels?${PER_PAGE}`, repo),
    listOrNull<GitHubUser>(`repos/${repo}/assignees?${PER_PAGE}`, repo),
  ])
  const common = {
    repo,
    number,
    me,
    labels,
    assignable,
    timeline: Array.isArray(timeline) ? (timeline as GitHubEvent[]) : [],
  }
  if (!isPull) {
    const nothing = { files: null, checks: null, repository: null }
    return { ...common, ...nothing, kind: 'issue', subject: subject ?? {} }
  }

  // Known only once the subject is read, which is why the checks wait for the second round.
  const sha = subject?.head?.sha
  const [files, checks, repository] = await Promise.all([
    listOrNull<GitHubFile>(`${pullPath(conversation)}/files?${PER_PAGE}`, what),
    sha ? checksOf(repo, sha) : null,
    client.call<GitHubRepo>(`repos/${repo}`, { what: repo }).catch(() => null),
  ])
  return { ...common, files, checks, repository, kind: 'pull', subject: subject ?? {} }
}

/**
 * An answer that isn't a list counts as unreadable too, so callers get rows or null.
 */
async function listOrNull<Row>(path: string, what: string): Promise<Row[] | null> {
  const rows = await client.call<unknown>(path, { what }).catch(() => null)
  return Array.isArray(rows) ? (rows as Row[]) : null
}

async function checksOf(repo: string, sha: string): Promise<GitHubCheck[] | null> {
  const path = `repos/${repo}/commits/${sha}/check-runs?${PER_PAGE}`
  const answered = await client
    .call<{ check_runs?: GitHubCheck[] }>(path, { what: repo })
    .catch(() => null)
  // Null means that the checks couldn't be read; an empty list means that there are none.
  return answered && (answered.check_runs ?? [])
}

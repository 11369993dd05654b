import { missing, present, TessaryError, whenOf } from '#packages/contracts'
import { client, PRIVATE_REPO } from '../client/index.ts'
import type { GitHubComment, GitHubIssue } from '../client/types.ts'
import { labelNames } from '../issues/rows.ts'
import { paragraphs, type SourceRead, section } from './source-text.ts'

const COMMENTS = 30

/** An issue or pull request with its comments. */
export async function readIssue(repo: string, number: number): Promise<SourceRead> {
  const path = `repos/${repo}/issues/${number}`
  const what = `#${number} in ${repo}`
  const issue = await client.read<GitHubIssue>(path, what).catch(async (error: unknown) => {
    throw (await isMissing(error, repo))
      ? missing(`There’s no ${what}.`, 'Check the number.')
      : error
  })
  const comments = issue.comments
    ? await client
        .read<GitHubComment[]>(`${path}/comments?per_page=${COMMENTS}`, what)
        .catch(() => [])
    : []
  const title = `#${number} ${issue.title}`
  const text = paragraphs([
    `${title}: ${opening(issue, repo)}`,
    issue.body?.trim(),
    section('Comments', comments.map(commentText), '\n\n'),
  ])
  return present<SourceRead>({ title, text, ...(issue.html_url && { link: issue.html_url }) })
}

/** Without an account a missing number looks like a private repository, unless that can be read. */
async function isMissing(error: unknown, repo: string) {
  if (!(error instanceof TessaryError) || error.line !== PRIVATE_REPO) return false
  return client.read(`repos/${repo}`, repo).then(
    () => true,
    () => false,
  )
}

function opening(issue: GitHubIssue, repo: string) {
  const { state, user, created_at: opened, pull_request: pull } = issue
  const by = user?.login ? `, by ${user.login}` : ''
  const labels = labelNames(issue.labels)
  const day = whenOf(opened, { day: true })
  const kind = pull ? 'pull request' : 'issue'
  return `${state} ${kind} in ${repo}${by}, ${day}${labels.length ? `. Labels: ${labels.join(', ')}` : ''}`
}

function commentText({ user, created_at: at, body }: GitHubComment) {
  return `${user?.login ?? 'someone'} (${whenOf(at, { day: true })}): ${(body ?? '').trim()}`
}

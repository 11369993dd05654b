import { present, whenOf } from '#packages/contracts'
import { client } from '../client/index.ts'
import { queried } from '../client/requests.ts'
import type { GitHubCommit, GitHubIssue, GitHubRepo } from '../client/types.ts'
import { firstLineOf, writerOf } from '../repos/commits.ts'
import { clipped } from '../text/clipped.ts'
import { entryNames, type GitHubContent, textOfContent } from './contents.ts'
import { paragraphs, type SourceRead, section } from './source-text.ts'

const README_MOST = 20_000

/** A repository: what it is, its README, its top-level files and what happened lately. */
export async function readRepo(named: string): Promise<SourceRead> {
  const path = `repos/${named}`
  const repo = await client.read<GitHubRepo>(path, named)
  const ref = repo.default_branch
  const orNothing = <Body>(place: string, query: Parameters<typeof queried>[1]) =>
    client.read<Body>(queried(`${path}/${place}`, query), named).catch(() => undefined)
  const [readme, files, commits, issues] = await Promise.all([
    orNothing<GitHubContent>('readme', { ref }),
    orNothing<GitHubContent[]>('contents', { ref }),
    orNothing<GitHubCommit[]>('commits', { per_page: 10, sha: ref }),
    orNothing<GitHubIssue[]>('issues', { state: 'all', sort: 'updated', per_page: 15 }),
  ])

  const text = paragraphs([
    repoOpening(repo),
    section('README', readme ? readmeText(readme) : []),
    section('Files', entryNames(files ?? [])),
    section('Recent commits', (commits ?? []).map(commitLine)),
    section('Issues and pull requests', (issues ?? []).map(issueLine)),
  ])
  return present<SourceRead>({
    title: repo.full_name ?? named,
    text,
    private: repo.private ?? false,
    ...(repo.html_url && { link: repo.html_url }),
  })
}

/** What it is in its own words, then its facts: a space shows this as the source’s line. */
function repoOpening(repo: GitHubRepo) {
  const { description, language, default_branch: branch, stargazers_count: stars, topics } = repo
  const about = description?.trim() ?? ''
  const ended = about && !/[.!?]$/.test(about) ? `${about}.` : about
  const pushed = whenOf(repo.pushed_at, { day: true })
  const facts = [
    `${repo.private ? 'Private' : 'Public'}${repo.archived ? ', archived' : ''} repository`,
    language,
    branch && `default branch ${branch}`,
    stars && `${stars} stars`,
    pushed && `last pushed ${pushed}`,
  ]
  const words = `${facts.filter(Boolean).join(', ')}.`
  const opened = ended ? `${ended}\n` : ''
  return `${opened}${words}${topics?.length ? ` Topics: ${topics.join(', ')}.` : ''}`
}

function readmeText(readme: GitHubContent): string[] {
  const text = textOfContent(readme).trim()
  return text ? [clipped(text, README_MOST)] : []
}

function commitLine(commit: GitHubCommit) {
  const writer = writerOf(commit)
  const day = whenOf(commit.commit?.author?.date, { day: true })
  return `${day} ${firstLineOf(commit)}${writer ? ` (${writer})` : ''}`
}

function issueLine({ number, title, state, pull_request: pull, updated_at: updated }: GitHubIssue) {
  const kind = pull ? ', pull request' : ''
  return `#${number} ${title} (${state}${kind}, ${whenOf(updated, { day: true })})`
}

import { badInput } from '#packages/contracts'
import { type GitHubPage, githubPage } from '../repos/page.ts'
import { readFile } from './read-file.ts'
import { readIssue } from './read-issue.ts'
import { readRepo } from './read-repo.ts'
import type { SourceRead } from './source-text.ts'

/** Reads what a link leads to, or an address as spaces keep it: "acme/web/issues/7". */
export async function readSource(link: string): Promise<SourceRead> {
  const page = pageAt(link)
  if (!page) {
    throw badInput(`“${link}” isn’t on GitHub. Give a link to GitHub, or owner/name.`)
  }
  if (page.kind === 'issue') return readIssue(page.repo, page.number)
  return page.kind === 'file' ? readFile(page.repo, page.ref, page.path) : readRepo(page.repo)
}

function pageAt(link: string): GitHubPage | undefined {
  const isAddress = /^[\w.-]+\/[\w.-]+\/(blob|issues|pull)\//.test(link.trim())
  return githubPage(link) ?? (isAddress ? githubPage(`github.com/${link.trim()}`) : undefined)
}

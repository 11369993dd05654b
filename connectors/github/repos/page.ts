import { badInput } from '#packages/contracts'

/** What a GitHub link leads to; an issue may be a pull request too. */
export type GitHubPage =
  | { kind: 'repo'; repo: string }
  | { kind: 'issue'; repo: string; number: number }
  | { kind: 'file'; repo: string; ref: string; path: string }

const HOST = /^github\.com\//i

/** The page that a link names, or "owner/name"; undefined for anything else. */
export function githubPage(text: string): GitHubPage | undefined {
  const address = text
    .trim()
    .replace(/^https?:\/\//i, '')
    .replace(/^www\./i, '')
  if (!HOST.test(address) && !/^[\w-]+\/[\w.-]+$/.test(address)) return undefined
  const [, owner = '', name = '', path = ''] =
    /^([\w.-]+)\/([\w.-]+?)(?:\.git)?(?:\/([^?#]*))?(?:[?#].*)?$/s.exec(
      address.replace(HOST, ''),
    ) ?? []
  // Dots alone would lead a request to another address.
  if (/^\.*$/.test(owner) || /^\.*$/.test(name)) return undefined

  const repo = `${owner}/${name}`
  const [place = '', second = '', ...rest] = path.split('/').filter(Boolean)
  if (['issues', 'pull', 'pulls'].includes(place) && /^\d+$/.test(second)) {
    return { kind: 'issue', repo, number: Number(second) }
  }
  if (place === 'blob' && rest.length > 0) {
    return { kind: 'file', repo, ref: decoded(second), path: rest.map(decoded).join('/') }
  }
  return { kind: 'repo', repo }
}

/** A repository as "owner/name", from that or from its link. Throws 400 for anything else. */
export function repoOf(text: string): string {
  const page = githubPage(text)
  if (!page) throw badInput(`“${text}” isn’t a repository. Write it as owner/name.`)
  return page.repo
}

function decoded(segment: string) {
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}

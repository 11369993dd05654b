/** A GitHub page: its owner, repository, "issues" or "pull", number, and the rest of its path. */
const GH_PAGE =
  /^(?:https?:\/\/)?(?:www\.)?github\.com\/([^/?#\s]+)\/([^/?#\s]+)(?:\/(issues|pull)\/(\d+))?(\/[^?#\s]*)?/i

const NOW: Record<string, string> = {
  link: 'web.link',
  page: 'web.link',
  notion: 'web.link',
  repo: 'files.folder',
  folder: 'files.folder',
  file: 'files.file',
  channel: 'slack.channel',
  slack: 'slack.channel',
  label: 'gmail.label',
  gmail: 'gmail.label',
}

/** A kind as it was once written, in today’s words; the address is trimmed. */
export function fromLegacy(kind: string, typed: string): { kind: string; address: string } {
  const address = typed.trim()
  if (kind.includes('.')) return { kind, address }
  if (kind === 'github' || (['link', 'repo', 'page'].includes(kind) && isOnGithub(address))) {
    const page = githubPage(address)
    if (page) return page
    if (kind === 'github') return { kind: 'github.repo', address: withoutHost(address) }
  }
  const today = Object.hasOwn(NOW, kind) ? NOW[kind] : undefined
  const isLabel = today === 'gmail.label'
  return { kind: today ?? kind, address: isLabel ? address.replace(/^label:/i, '') : address }
}

function isOnGithub(address: string) {
  return /github\.com\//i.test(address)
}

function githubPage(address: string) {
  const [, owner, repo, word, number, rest = ''] = GH_PAGE.exec(address) ?? []
  if (owner === undefined) return undefined
  if (word === undefined) {
    return { kind: 'github.repo', address: `${owner}/${repo}${rest.replace(/\/+$/, '')}` }
  }
  const place = word.toLowerCase() === 'issues' ? 'issues' : 'pull'
  return { kind: 'github.issue', address: `${owner}/${repo}/${place}/${number}` }
}

function withoutHost(address: string) {
  return address.replace(/^(?:https?:\/\/)?(?:www\.)?github\.com\//i, '')
}

/** An issue or pull request; both are reached as issues too. */
export interface Conversation {
  /** "owner/name" */
  repo: string
  number: number
}

/** A thread is "owner/name#7"; undefined for one about a whole repository. */
export function conversationOf(thread: string): Conversation | undefined {
  const [, owner = '', name = '', digits] = /^([^/#\s]+)\/([^/#\s]+)#(\d+)$/.exec(thread) ?? []
  if (!isName(owner) || !isName(name)) return undefined
  return { repo: `${owner}/${name}`, number: Number(digits) }
}

export function threadOf({ repo, number }: Conversation): string {
  return `${repo}#${number}`
}

/** How failures call it. */
export function whatOf({ repo, number }: Conversation): string {
  return `#${number} in ${repo}`
}

export function issuePath({ repo, number }: Conversation): string {
  return `repos/${repo}/issues/${number}`
}

export function pullPath({ repo, number }: Conversation): string {
  return `repos/${repo}/pulls/${number}`
}

/** Whether a link is a pull request’s page, or something on it. */
export function isPullLink(link = ''): boolean {
  return /\/pull\/\d+/.test(link)
}

/** The kind of story that a link belongs to, if any. */
export function storyOf(link = ''): 'pull' | 'issue' | undefined {
  if (isPullLink(link)) return 'pull'
  return /\/issues\/\d+/.test(link) ? 'issue' : undefined
}

/** Dots alone would lead a request to another address. */
function isName(text: string) {
  return /^[\w.-]+$/.test(text) && !/^\.+$/.test(text)
}

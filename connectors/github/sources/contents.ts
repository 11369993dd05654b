/** A file or folder as GitHub’s contents give it. */
export interface GitHubContent {
  name?: string
  type?: string
  /** Base64 with line breaks. */
  content?: string
  html_url?: string | null
}

export function textOfContent({ content = '' }: GitHubContent): string {
  return Buffer.from(content, 'base64').toString('utf8')
}

/** A folder’s entries by name. */
export function entryNames(entries: GitHubContent[]): string[] {
  return entries.map(({ name = '', type }) => (type === 'dir' ? `${name}/` : name))
}

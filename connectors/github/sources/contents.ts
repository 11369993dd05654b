/** A file or folder as GitHub’s contents give it. */
export interface GitHubContent {
  name?: string
  type?: string
  /** Base64 with line breaks. */
  content?: string
  /** "none" for a file of more than a megabyte, whose content is left out. */
  encoding?: string
  html_url?: string | null
}

export function textOfContent({ content = '' }: GitHubContent): string {
  return Buffer.from(content, 'base64').toString('utf8')
}

/** A folder’s entries by name. */
export function entryNames(entries: GitHubContent[]): string[] {
  return entries.map(({ name = '', type }) => (type === 'dir' ? `${name}/` : name))
}

import { present } from '#packages/contracts'
import { client } from '../client/index.ts'
import { segment } from '../client/requests.ts'
import { entryNames, type GitHubContent, textOfContent } from './contents.ts'
import { type SourceRead, section } from './source-text.ts'

/** How far a file is looked at to tell whether it is text. */
const LOOK_LETTERS = 8_000

export async function readFile(repo: string, ref: string, path: string): Promise<SourceRead> {
  const place = path.split('/').map(segment).join('/')
  const content = await client.read<GitHubContent | GitHubContent[]>(
    `repos/${repo}/contents/${place}?ref=${encodeURIComponent(ref)}`,
    `${path} in ${repo}`,
  )
  const title = `${repo}/${path}`
  if (Array.isArray(content)) return { title, text: section('Files', entryNames(content)) ?? '' }
  if (content.encoding === 'none') {
    return { title, text: `${path}: a file too big for GitHub to give its text.` }
  }
  const text = textOfContent(content)
  if (text.slice(0, LOOK_LETTERS).includes('\0')) {
    return { title, text: `${path}: a file with no text to read.` }
  }
  return present<SourceRead>({ title, text, ...(content.html_url && { link: content.html_url }) })
}

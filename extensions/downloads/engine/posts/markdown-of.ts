import { dateWords } from '#packages/contracts'
import type { Post } from '../types/post.ts'

/** The post as a Markdown file beside its pictures and videos. */
export function markdownOf(post: Post, fileNames: string[]): string {
  const { text, name, handle, posted, link, links, quoted } = post
  const when = dateWords(posted, { dateStyle: 'long', timeStyle: 'short' })
  const blocks = [
    text || '(no words, only what it shows)',
    `— ${name} (@${handle}) on X\nPosted ${when}\n${link}`,
    ...(links.length > 0 ? [['Links in it:', ...links.map((to) => `- ${to}`)].join('\n')] : []),
    ...(quoted ? [quoteOf(quoted)] : []),
    ...fileNames.map((file) => {
      return /\.mp4$/i.test(file) ? `[${file}](${encodeURI(file)})` : `![](${encodeURI(file)})`
    }),
  ]
  return `${blocks.join('\n\n')}\n`
}

function quoteOf({ name, handle, text, link }: NonNullable<Post['quoted']>) {
  const lines = (text || '(no words)').split('\n').map((line) => (line ? `> ${line}` : '>'))
  return `Quoting ${name} (@${handle}):\n\n${lines.join('\n')}\n\n${link}`
}

import { decodeHtml } from '#packages/contracts'
import { elementsIn, replaceTags, withoutElements } from './html-elements.ts'

const UNREAD = ['script', 'style', 'template']

const ASIDE = [...UNREAD, 'head', 'noscript', 'svg', 'iframe', 'nav', 'footer']

const BREAKS = new Set(
  'br hr p div section h1 h2 h3 h4 h5 h6 li ul ol tr table blockquote pre article main'.split(' '),
)

/** A page’s words as a person reads them, without its menus. */
export function pageWords(html: string): { title: string; text: string } {
  const marked = replaceTags(withoutElements(html, ASIDE), (tag) => (BREAKS.has(tag) ? '\n' : ' '))
  const text = decodeHtml(marked)
    .replace(/[ \t\f\v\u00a0]+/g, ' ')
    .replace(/ ?\n ?/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
  return { title: pageTitle(html), text }
}

export function pageTitle(html: string): string {
  const [title] = elementsIn(html, ['title'])
  return title ? markupLine(title.inner) : ''
}

/** A piece of markup as one line. */
export function markupLine(html: string): string {
  const text = replaceTags(withoutElements(html, UNREAD), () => ' ')
  return decodeHtml(text).replace(/\s+/g, ' ').trim()
}

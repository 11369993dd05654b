import { decodeHtml, line } from '#packages/contracts'

/*
 * A page’s words out of its HTML. Strangers write it, and megabytes of it: no pattern here may
 * look further than its own tag, or a page of "<"s would hold up the engine for minutes.
 */

/** What people don’t read of a page, and what repeats on every page of a site. */
const DROPPED =
  /<(head|title|script|style|noscript|svg|template|iframe|canvas|form|nav|header|footer|aside)\b/gi
const TAG = /<[a-z/!?][^>]*>/gi
const LINE_TAG =
  /^<\/?(?:br|hr|p|div|section|h[1-6]|li|ul|ol|tr|table|blockquote|pre|article|main)\b/i

/** A shorter main part is a teaser: the whole page says more. */
const MAIN_LETTERS = 500
/** Nobody’s title is longer, but a stranger’s may be. */
const TITLE_LETTERS = 1_000

export function readable(html: string): { title: string; text: string } {
  const page = withoutParts(withoutComments(html))
  const main = stretch(page, 'article') ?? stretch(page, 'main') ?? ''
  return {
    title: titleOf(html),
    text: tidy(decodeHtml(withoutTags(main.length > MAIN_LETTERS ? main : page))),
  }
}

function titleOf(html: string): string {
  const tag = html.search(/<title\b/i)
  const start = html.indexOf('>', tag) + 1
  const end = tag < 0 ? undefined : closingOf(html, 'title', tag)
  if (!end || !start) return ''
  return line(decodeHtml(html.slice(start, end.index)), TITLE_LETTERS)
}

function withoutComments(html: string): string {
  let kept = ''
  let from = 0
  for (;;) {
    const start = html.indexOf('<!--', from)
    const end = start < 0 ? -1 : html.indexOf('-->', start + 4)
    if (end < 0) return kept + html.slice(from)
    kept += html.slice(from, start)
    from = end + 3
  }
}

function withoutParts(html: string): string {
  const unclosed = new Set<string>()
  let kept = ''
  let from = 0
  for (const { index, 1: tag = '' } of html.matchAll(DROPPED)) {
    const name = tag.toLowerCase()
    if (index < from || unclosed.has(name)) continue
    const closing = closingOf(html, name, index)
    if (!closing) {
      unclosed.add(name)
      continue
    }
    kept += `${html.slice(from, index)} `
    from = closing.end
  }
  return kept + html.slice(from)
}

function closingOf(html: string, name: string, from: number) {
  const tag = new RegExp(`</${name}\\s*>`, 'gi')
  tag.lastIndex = from
  const match = tag.exec(html)
  return match ? { index: match.index, end: tag.lastIndex } : undefined
}

/** From the first opening of an element to its last closing. */
function stretch(html: string, name: string): string | undefined {
  const start = html.search(new RegExp(`<${name}\\b`, 'i'))
  if (start < 0) return undefined
  let end: number | undefined
  for (const { index, 0: tag } of html.matchAll(new RegExp(`</${name}\\s*>`, 'gi'))) {
    end = index + tag.length
  }
  return end && end > start ? html.slice(start, end) : undefined
}

function withoutTags(html: string): string {
  // Up to the last ">" every "<" finds one, so none looks through the rest in vain.
  const end = html.lastIndexOf('>') + 1
  const text = html.slice(0, end).replace(TAG, (tag) => (LINE_TAG.test(tag) ? '\n' : ' '))
  return text + html.slice(end)
}

function tidy(text: string): string {
  return text
    .replace(/\r\n?/g, '\n')
    .replace(/[ \t\f\v\u00a0]+/g, ' ')
    .replace(/ (?=[.,;:!?])/g, '')
    .replace(/ ?\n ?/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

import { type MailPart, partsOf } from './message.ts'

/** The words of a mail: its plain text, else its HTML without the markup. */
export function textOf(payload: MailPart | undefined): string | undefined {
  const parts = [...partsOf(payload)].filter(({ body }) => body?.data)
  const dataOf = (type: string) => parts.find(({ mimeType }) => mimeType === type)?.body?.data
  const plain = dataOf('text/plain')
  if (plain) return b64(plain).trim()
  const html = dataOf('text/html')
  return html && wordsOf(b64(html))
}

/** Gmail’s URL-safe base64. */
function b64(text: string): string {
  return Buffer.from(text, 'base64url').toString()
}

/** The first so many letters, with a mark where more followed. */
export function cut(text: string, most: number): string {
  // Half of a character that takes two places would show as a box.
  return text.length > most ? `${text.slice(0, most).replace(/[\uD800-\uDBFF]$/, '')}…` : text
}

/**
 * HTML without its tags, styles and scripts; entities stay. It may be megabytes from a stranger, so
 * every end is looked for once: where none is left, none is looked for again.
 */
function wordsOf(html: string): string {
  const words: string[] = []
  const endless = new Set<string>()
  let at = 0
  for (;;) {
    const open = html.indexOf('<', at)
    const close = open < 0 ? -1 : html.indexOf('>', open)
    if (close < 0) break
    words.push(html.slice(at, open), ' ')
    at = close + 1

    const [, name = ''] = /^<(style|script)\b/i.exec(html.slice(open, open + 8)) ?? []
    const block = name.toLowerCase()
    if (!block || endless.has(block)) continue
    const closing = new RegExp(`</${block}\\s*>`, 'gi')
    closing.lastIndex = at
    if (closing.test(html)) at = closing.lastIndex
    else endless.add(block)
  }
  return [...words, html.slice(at)].join('').replace(/\s+/g, ' ').trim()
}

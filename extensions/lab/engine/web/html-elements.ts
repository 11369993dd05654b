/*
 * Reads markup in one pass: a page may be many megabytes, and mean harm. It must be no slower with
 * a million tags that never close.
 */

interface Tag {
  /** In small letters; empty for a comment. */
  name: string
  isClosing: boolean
  start: number
  end: number
}

interface Element {
  name: string
  /** Where its opening tag begins, and where its closing one ends. */
  start: number
  end: number
  /** Its markup between both. */
  inner: string
}

/** Their text is no markup. */
const RAW = ['script', 'style']

/** The outermost elements of these names. Each ends at the first closing tag of its name. */
export function* elementsIn(html: string, names: readonly string[]): Generator<Element> {
  const closingTag = closingTags(html)
  let until = 0
  for (const { name, isClosing, start, end } of tagsIn(html)) {
    if (start < until || isClosing || !names.includes(name)) continue
    const closing = closingTag(name, end)
    if (!closing) continue
    until = closing.end
    yield { name, start, end: until, inner: html.slice(end, closing.start) }
  }
}

/** The markup without the elements of these names. */
export function withoutElements(html: string, names: readonly string[]): string {
  const pieces: string[] = []
  let at = 0
  for (const { start, end } of elementsIn(html, names)) {
    pieces.push(html.slice(at, start), ' ')
    at = end
  }
  return pieces.join('') + html.slice(at)
}

/** The text with each tag replaced; comments go without a trace. */
export function replaceTags(html: string, instead: (name: string) => string): string {
  const pieces: string[] = []
  let at = 0
  for (const { name, start, end } of tagsIn(html)) {
    pieces.push(html.slice(at, start), name && instead(name))
    at = end
  }
  return pieces.join('') + html.slice(at)
}

function* tagsIn(html: string): Generator<Tag> {
  const closingTag = closingTags(html)
  const opening = /<(?:!--|(\/?)([a-z][^\s/>]*))/gi
  for (let match = opening.exec(html); match; match = opening.exec(html)) {
    const [text, slash, word] = match
    const start = match.index
    const name = word?.toLowerCase() ?? ''
    const end = name ? tagEnd(html, start + text.length) : commentEnd(html, start)
    // The page breaks off within it.
    if (end === undefined) return
    yield { name, isClosing: slash === '/', start, end }
    const isRaw = slash === '' && RAW.includes(name)
    opening.lastIndex = (isRaw && closingTag(name, end)?.start) || end
  }
}

/** Attributes may hold a ">". */
function tagEnd(html: string, from: number): number | undefined {
  const special = /["'>]/g
  special.lastIndex = from
  for (let match = special.exec(html); match; match = special.exec(html)) {
    if (match[0] === '>') return special.lastIndex
    const close = html.indexOf(match[0], special.lastIndex)
    if (close >= 0) special.lastIndex = close + 1
  }
  return undefined
}

function commentEnd(html: string, start: number): number | undefined {
  // "<!-->" is a whole comment.
  const close = html.indexOf('-->', start + 2)
  return close < 0 ? undefined : close + 3
}

/** Finds the next closing tag of a name. Asked from front to back, it reads the text once a name. */
function closingTags(html: string) {
  const last = new Map<string, { start: number; end: number } | undefined>()
  return (name: string, from: number) => {
    const before = last.get(name)
    if (last.has(name) && (!before || before.start >= from)) return before
    const pattern = new RegExp(`</${name}(?=[\\s/>])`, 'gi')
    pattern.lastIndex = from
    const start = pattern.exec(html)?.index
    const end = start === undefined ? 0 : html.indexOf('>', start) + 1
    const closing = start !== undefined && end > 0 ? { start, end } : undefined
    last.set(name, closing)
    return closing
  }
}

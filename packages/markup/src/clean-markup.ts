import { closedCss } from './closed-css.ts'
import { type Edit, edited, escaped, withoutAttribute } from './edited.ts'
import { leadsOut, runs } from './forbidden.ts'
import { type Attribute, type Reading, readAsFile, readAsPage, type Tag } from './read-tags.ts'

/**
 * What a text is. A `drawing` is an SVG that shows nothing from outside itself; `art` may also have
 * fonts and pictures written out in its styles.
 */
export type MarkupKind = 'page' | 'drawing' | 'art'

const RUNNING = new Set(['script', 'frameset'])
const NOT_DRAWN = new Set([...RUNNING, 'foreignobject'])

/** Text that needs more was written to get past us. */
const MOST_ROUNDS = 20

/**
 * Takes out whatever can run, and leaves all other text as it is. Of a drawing only the `svg`
 * element is left; '' when there is none. What was written to get past us, or to fill the memory,
 * comes out as '' too.
 *
 * Each cut may join what stood apart, and browsers read one text in several ways: as a page, inside
 * an element, as a file. So it is read again until nothing is found. In the end each "<" begins a
 * tag that was looked at, and no other way of reading finds another.
 */
export function cleanMarkup(text: string, kind: MarkupKind = 'page'): string {
  let clean = kind === 'page' ? text : drawingIn(text)
  for (let round = 0; round < MOST_ROUNDS; round++) {
    const page = readAsPage(clean)
    if (!page) return ''
    const edits = findings(clean, page, kind)
    if (edits.length === 0) {
      const file = readAsFile(clean)
      edits.push(...(kind === 'page' ? asText(clean, file) : findings(clean, file, kind)))
    }
    if (edits.length === 0) return clean
    clean = edited(clean, edits)
  }
  return ''
}

/** CSS as it may stand in a `style` element, which it can’t end. */
export function styleText(css: string): string {
  return css.replaceAll('</', '<\\/')
}

function drawingIn(text: string) {
  const start = text.search(/<svg/i)
  const last = [...text.matchAll(/<\/svg\s*>/gi)].at(-1)
  if (start < 0 || !last || last.index < start) return ''
  return text
    .slice(start, last.index + last[0].length)
    .replace(/<!\[CDATA\[([\s\S]*?)(?:\]\]>|$)/g, (_, plain: string) => escaped(plain))
}

/** What a page holds as text, in a `textarea` or a `style`, stays text however it is read. */
function asText(text: string, reading: Reading): Edit[] {
  if (findings(text, reading, 'page').length === 0) return []
  const { tags, notes, unfinished } = reading
  const hidden = [
    ...tags.filter((tag) => findings(text, { tags: [tag], notes: [] }, 'page').length > 0),
    ...notes.filter((note) => holdsTags(text, note)),
  ].map(({ start }) => start)
  if (unfinished !== undefined) hidden.push(unfinished)
  return hidden.map((start) => ({ start, end: start + 1, text: '&lt;' }))
}

function holdsTags(text: string, { start, end }: { start: number; end: number }) {
  return text.slice(start + 1, end).includes('<')
}

function findings(text: string, { tags, notes, unfinished }: Reading, kind: MarkupKind): Edit[] {
  const edits: Edit[] = notes.filter((note) => kind !== 'page' || holdsTags(text, note))
  // It would take in what is put behind the text.
  if (unfinished !== undefined) edits.push({ start: unfinished, end: text.length })

  let at = 0
  for (const [index, tag] of tags.entries()) {
    if (tag.start < at) continue
    if (holdsTags(text, tag)) {
      const [start, end] = [tag.start + 1, tag.end]
      edits.push({ start, end, text: text.slice(start, end).replaceAll('<', '&lt;') })
    } else if (tag.kind === 'end') {
      // Nothing in it counts.
    } else if ((kind === 'page' ? RUNNING : NOT_DRAWN).has(tag.name)) {
      edits.push({ start: tag.start, end: tag.elementEnd })
      at = tag.elementEnd
    } else {
      edits.push(...tag.attributes.flatMap((its) => attributeEdit(text, tag, its, kind) ?? []))
      if (kind === 'page' || tag.name !== 'style' || tag.kind === 'empty') continue
      edits.push(...styleEdit(tags, index, kind))
      at = tag.elementEnd
    }
  }
  return edits
}

function attributeEdit(
  text: string,
  tag: Tag,
  attribute: Attribute,
  kind: MarkupKind,
): Edit | undefined {
  const { start, end, value } = attribute
  if (runs(tag, attribute)) return withoutAttribute(text, attribute)
  if (kind === 'page') return undefined
  if (leadsOut(tag, attribute)) return withoutAttribute(text, attribute)

  const closed = closedCss(value, { data: kind === 'art' })
  if (closed === value) return undefined
  const [name = ''] = text.slice(start, end).split(/[\s=]/, 1)
  return { start, end, text: `${name}="${escaped(closed)}"` }
}

/** A style’s text, and that of all tags within it, becomes one plain text that loads nothing. */
function styleEdit(tags: Tag[], index: number, kind: MarkupKind): Edit[] {
  const [style, ...inside] = tagsInside(tags, index)
  const css = [style, ...inside].map((tag) => tag?.text).join('')
  const closed = closedCss(css, { data: kind === 'art' })
  if (!style || (closed === css && inside.length === 0)) return []
  return [{ start: style.end, end: style.elementEnd, text: `${escaped(closed)}</style>` }]
}

/** An element’s start tag, and all tags up to its end tag. */
function tagsInside(tags: Tag[], index: number) {
  const end = tags[index]?.elementEnd ?? 0
  let after = index + 1
  while ((tags[after]?.end ?? end) < end) after++
  return tags.slice(index, after)
}

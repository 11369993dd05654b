import { closedCss } from './closed-css.ts'
import { type Edit, edited, escaped, withoutAttribute } from './edited.ts'
import { leadsOut, runs } from './forbidden.ts'
import { type Attribute, type Reading, readFile, readPage, type Tag } from './read-tags.ts'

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
 * element is left; '' when there is none.
 *
 * Each cut may join what stood apart, and browsers read one text in several ways: as a page, inside
 * an element, as a file. So it is read again until nothing is found. In the end each "<" begins a
 * tag that was looked at, and no other way of reading finds another.
 */
export function cleanMarkup(text: string, kind: MarkupKind = 'page'): string {
  let clean = kind === 'page' ? text : drawingIn(text)
  for (let round = 0; round < MOST_ROUNDS; round++) {
    const edits = findings(clean, readPage(clean), kind)
    if (edits.length === 0) edits.push(...findings(clean, readFile(clean), kind))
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

function findings(text: string, { tags, notes, unfinished }: Reading, kind: MarkupKind): Edit[] {
  const edits: Edit[] = notes.filter(
    ({ start, end }) => kind !== 'page' || text.slice(start + 1, end).includes('<'),
  )
  // It would take in what is put behind the text.
  if (unfinished !== undefined) edits.push({ start: unfinished, end: text.length })

  const ends = endTags(tags)
  for (const [index, tag] of tags.entries()) {
    const inside = text.slice(tag.start + 1, tag.end)
    const after = ends.get(index) ?? index + 1
    if (inside.includes('<')) {
      edits.push({ start: tag.start + 1, end: tag.end, text: inside.replaceAll('<', '&lt;') })
    } else if (tag.kind === 'end') {
      // Nothing in it counts.
    } else if ((kind === 'page' ? RUNNING : NOT_DRAWN).has(tag.name)) {
      const end = ends.has(index) ? tags[after]?.end : tags[after]?.start
      edits.push({ start: tag.start, end: tag.kind === 'empty' ? tag.end : (end ?? text.length) })
    } else {
      edits.push(...tag.attributes.flatMap((its) => attributeEdit(text, tag, its, kind) ?? []))
      if (kind !== 'page' && tag.name === 'style' && tag.kind === 'start') {
        edits.push(...styleEdit(tags.slice(index, after), tags[after]?.start ?? text.length, kind))
      }
    }
  }
  return edits
}

/** The place of each start tag’s end tag, by its own. */
function endTags(tags: Tag[]) {
  const ends = new Map<number, number>()
  const open = new Map<string, number[]>()
  for (const [index, { name, kind }] of tags.entries()) {
    const starts = open.get(name) ?? []
    open.set(name, starts)
    if (kind === 'start') starts.push(index)
    const start = kind === 'end' ? starts.pop() : undefined
    if (start !== undefined) ends.set(start, index)
  }
  return ends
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
function styleEdit(tags: Tag[], end: number, kind: MarkupKind): Edit[] {
  const css = tags.map(({ text }) => text).join('')
  const closed = closedCss(css, { data: kind === 'art' })
  if (closed === css && tags.length === 1) return []
  return [{ start: tags[0]?.end ?? end, end, text: escaped(closed) }]
}

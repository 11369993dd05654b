import type { HtmlTable } from '../../types/share.ts'

const MOST_ROWS = 200

const REFERENCES = [
  ['&nbsp;', ' '],
  ['&lt;', '<'],
  ['&gt;', '>'],
  // Last, so that "&amp;lt;" is "&lt;".
  ['&amp;', '&'],
] as const

/** The first table of an HTML text, such as a notebook keeps of a data frame. */
export function tableOfHtml(html: string): HtmlTable | undefined {
  const rows = piecesOf(firstTable(html), 'tr').map(({ inner }) => piecesOf(inner, 't[hd]'))
  const header = rows.find((row) => row.length > 0 && row.every(({ tag }) => tag === 'th'))
  const body = rows.filter((row) => row.length > 0 && row !== header).slice(0, MOST_ROWS)
  if (!header || body.length === 0) return undefined
  const columns = distinct(
    header.map(({ inner }, at) => textOf(inner) || (at === 0 ? 'row' : `column ${at + 1}`)),
  )
  return {
    columns,
    rows: body.map((row) =>
      Object.fromEntries(columns.map((name, at) => [name, cellOf(textOf(row[at]?.inner ?? ''))])),
    ),
  }
}

/*
 * No pattern here looks past a "<" for its end: a notebook with a million opened tables would hold up the
 * engine for hours.
 */

function firstTable(html: string): string {
  const start = /<table\b[^<>]*>/i.exec(html)
  if (!start) return ''
  const inner = html.slice(start.index + start[0].length)
  return inner.slice(0, Math.max(0, inner.search(/<\/table\s*>/i)))
}

/** A row keeps a value for each name: after a join two columns may be called the same. */
function distinct(names: string[]): string[] {
  const before = new Set<string>()
  return names.map((name) => {
    let own = name
    for (let number = 2; before.has(own); number++) own = `${name} ${number}`
    before.add(own)
    return own
  })
}

/** Many leave out the closing tags of rows and cells: one ends where the next begins. */
function piecesOf(html: string, tags: string): { tag: string; inner: string }[] {
  const pattern = new RegExp(`<(${tags})\\b[^<>]*>(.*?)(?=</?(?:${tags})\\b|$)`, 'gis')
  return [...html.matchAll(pattern)].map(([, tag = '', inner = '']) => ({
    tag: tag.toLowerCase(),
    inner,
  }))
}

function textOf(html: string): string {
  const text = html.replace(/<[^<>]*>/g, '')
  return REFERENCES.reduce((all, [name, letter]) => all.replaceAll(name, letter), text).trim()
}

function cellOf(text: string): string | number | null {
  if (!text) return null
  const number = /^-?[\d.,]+$/.test(text) ? Number(text.replaceAll(',', '') || 'no') : Number.NaN
  return Number.isFinite(number) ? number : text
}

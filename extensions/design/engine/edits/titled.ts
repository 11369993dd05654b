const LITERAL = /"(?:[^"\\\r\n]|\\.)*"|'(?:[^'\\\r\n]|\\.)*'|`(?:[^`\\]|\\[\s\S])*`/
const TITLE = new RegExp(
  `export\\s+const\\s+title\\b\\s*(?::[^=]*)?=\\s*(?:(?:${LITERAL.source})[ \\t]*(?:;|(?=\\r?\\n|$))|[^;\\r\\n]*;?)`,
  'g',
)

/** A screen’s source with its name in exactly one title line. */
export function titled(source: string, name: string): string {
  const title = `export const title = ${JSON.stringify(name)};`
  const [first, ...others] = [...source.matchAll(TITLE)]
  if (!first) return `${title}\n${source}`
  let text = source
  for (const { index, 0: old } of others.reverse()) {
    text = text.slice(0, index) + text.slice(index + old.length)
  }
  return text.slice(0, first.index) + title + text.slice(first.index + first[0].length)
}

/** A name as a title can hold it: it is read as text, up to the first straight quote. */
export function titleText(name: string): string {
  return name
    .replace(/\p{Cc}/gu, '')
    .replace(/(^|[\s([{“‘-])"/g, '$1“')
    .replace(/(^|[\s([{“‘-])'/g, '$1‘')
    .replaceAll('"', '”')
    .replace(/['`]/g, '’')
    .replaceAll('\\', '/')
}

/** The columns of a CREATE INDEX text, expressions as they are written. */
export function indexColumns(sql: string): string[] {
  const start = TABLE.exec(sql)
  if (!start) return []
  const columns: string[] = []
  let column = ''
  let depth = 1
  for (const [part] of sql.slice(start[0].length).matchAll(PART)) {
    if (part === '(') depth++
    if (part === ')') depth--
    if (depth === 0) break
    if (part === ',' && depth === 1) {
      columns.push(column)
      column = ''
    } else column += part
  }
  return [...columns, column].map(plainName).filter(Boolean)
}

/** Up to the columns: "ON t (", also behind an index that is called "on (". */
const TABLE = /^(?:"(?:[^"]|"")*"|[^"])*?\bon\s+(?:"(?:[^"]|"")*"|[^("])+\(/i
/** What is in quotes is one part: a column’s name may hold a comma. */
const PART = /'(?:[^']|'')*'|"(?:[^"]|"")*"|[^'"(),]+|[\s\S]/g

function plainName(column: string) {
  const text = column.trim()
  const [, name] = /^"((?:[^"]|"")*)"$/.exec(text) ?? []
  return name === undefined ? text : name.replaceAll('""', '"')
}

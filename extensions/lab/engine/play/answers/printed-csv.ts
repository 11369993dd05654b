/** The records that a program printed as CSV; undefined when a quote stays open. */
export function printedCsv(text: string): string[][] | undefined {
  const records: string[][] = []
  let record: string[] = []
  let at = 0
  while (at < text.length) {
    let field = ''
    if (text[at] === '"') {
      const end = closingQuote(text, at)
      if (end < 0) return undefined
      field = text.slice(at + 1, end).replaceAll('""', '"')
      at = end + 1
    }
    const end = fieldEnd(text, at)
    record.push(field + text.slice(at, end))
    at = end + 1
    if (text[end] === ',') {
      if (at === text.length) record.push('')
      else continue
    }
    if (text[end] === '\r' && text[at] === '\n') at++
    records.push(record)
    record = []
  }
  return records
}

/** Where the text of an opening quote ends: two quotes inside stand for one. */
export function closingQuote(text: string, open: number): number {
  let end = text.indexOf('"', open + 1)
  while (end >= 0 && text[end + 1] === '"') end = text.indexOf('"', end + 2)
  return end
}

function fieldEnd(text: string, from: number): number {
  let end = from
  while (end < text.length && text[end] !== ',' && text[end] !== '\n' && text[end] !== '\r') end++
  return end
}

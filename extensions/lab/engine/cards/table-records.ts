/**
 * The records of a table text, its header first. Between commas a cell that begins with a quote goes on
 * to the next single one; tabs know no quotes.
 */
export function* tableRecords(text: string, separator: ',' | '\t'): Generator<string[]> {
  const stops = separator === ',' ? /[,\r\n]/g : /[\t\r\n]/g
  let record: string[] = []
  for (let at = 0; at <= text.length; ) {
    let cell = ''
    if (separator === ',' && text[at] === '"') {
      const end = closingQuote(text, at + 1)
      cell = text.slice(at + 1, end).replaceAll('""', '"')
      at = end + 1
    }
    stops.lastIndex = at
    const stop = stops.exec(text)?.index ?? text.length
    record.push(cell + text.slice(at, stop))
    at = stop + 1
    if (text[stop] === separator) continue
    if (text[stop] === '\r' && text[at] === '\n') at += 1
    if (record.length > 1 || record[0] !== '') yield record
    record = []
  }
}

function closingQuote(text: string, from: number): number {
  let at = text.indexOf('"', from)
  while (at >= 0 && text[at + 1] === '"') at = text.indexOf('"', at + 2)
  return at < 0 ? text.length : at
}

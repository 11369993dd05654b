import { type CsvRow, csvRows } from '#packages/contracts'

/** The first rows of a CSV text. All rows of a big one would hold up the engine for seconds. */
export function firstCsvRows(text: string, most: number): CsvRow[] {
  return csvRows(recordsIn(text, most + 1)).slice(0, most)
}

/** The text up to the end of so many records, the header among them. */
function recordsIn(text: string, most: number): string {
  let records = 0
  let start = 0
  let isQuoted = false
  for (const { index } of text.matchAll(/["\r\n]/g)) {
    if (text[index] === '"') isQuoted = !isQuoted
    else if (!isQuoted) {
      if (text.slice(start, index).trim()) records += 1
      start = index + 1
      if (records === most) return text.slice(0, start)
    }
  }
  return text
}

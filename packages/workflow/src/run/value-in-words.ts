/** A value as reasons name it: `empty`, `a string ("x")`, `a list ([1,2])`. */
export function valueInWords(value: unknown): string {
  if (value === undefined || value === null) return 'empty'
  const json = JSON.stringify(value) ?? String(value)
  return `${kindInWords(value)} (${json.length > 60 ? `${json.slice(0, 60)}…` : json})`
}

/** "empty", "a list", "a record", "a string", "a number" or "a boolean". */
export function kindInWords(value: unknown): string {
  if (value === undefined || value === null) return 'empty'
  if (Array.isArray(value)) return 'a list'
  return typeof value === 'object' ? 'a record' : `a ${typeof value}`
}

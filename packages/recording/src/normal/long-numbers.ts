/** Node has these; the compiler’s library doesn’t tell of all of them. */
interface ExactJson {
  rawJSON(json: string): unknown
  isRawJSON(value: unknown): boolean
  parse(
    json: string,
    revive: (name: string, value: unknown, from: { source?: string }) => unknown,
  ): unknown
}

const EXACT = JSON as unknown as ExactJson

/** With more digits a number is rounded when it is read. */
const LONG = /(?:^|[:[,])\s*-?\d{16}/

export function hasLongNumber(json: string): boolean {
  return LONG.test(json)
}

/** Parses JSON whose ids are too long for a number; `JSON.stringify` writes them as they came. */
export function parseExact(json: string): unknown {
  return parseLong(json, (digits) => EXACT.rawJSON(digits))
}

/** Such ids become texts, which can be compared. */
export function parseLongAsText(json: string): unknown {
  return parseLong(json, (digits) => digits)
}

function parseLong(json: string, valueFor: (digits: string) => unknown): unknown {
  return EXACT.parse(json, (_, value, { source }) =>
    typeof value === 'number' && source && /^-?\d{16}/.test(source) ? valueFor(source) : value,
  )
}

export function isExact(value: unknown): boolean {
  return EXACT.isRawJSON(value)
}

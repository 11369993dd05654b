import { isRecord } from '#packages/contracts'

const MOST_DEEP = 12
const MOST_LETTERS = 4000
/** A text whose first so many letters are all those of base64 holds a file. */
const SIGN_OF_BASE64 = /^[A-Za-z\d+/=]{300}/
const DATA_URL = /^data:([\w/+.-]+);base64,/
const SECRETS = new Set(['authorization', 'apikey', 'api_key', 'key', 'secret', 'password'])

/** A copy fit for a log: without keys, without media, and with links that open nothing. */
export function scrub(value: unknown, depth = 0): unknown {
  if (depth > MOST_DEEP) return '…'
  if (typeof value === 'string') return scrubText(value)
  if (Array.isArray(value)) return value.map((entry) => scrub(entry, depth + 1))
  if (!isRecord(value)) return value
  return Object.fromEntries(
    Object.entries(value)
      .filter(([name]) => !SECRETS.has(name.toLowerCase()))
      .map(([name, member]) => [name, scrub(member, depth + 1)]),
  )
}

function scrubText(text: string): string {
  const [head, type] = DATA_URL.exec(text) ?? []
  if (head) return `[${type} data URL, ${decodedBytes(text.length - head.length)} bytes]`
  if (text.length > 300 && SIGN_OF_BASE64.test(text))
    return `[base64, ${decodedBytes(text.length)} bytes]`
  // A service’s error may quote the signed link of a clip, which opens it to whoever has it.
  const plain = text.replace(/https?:\/\/[^\s"'<>\\]+/gi, (link) =>
    link.replace(/\?.*/, '?[query removed]'),
  )
  if (plain.length <= MOST_LETTERS) return plain
  return `${plain.slice(0, MOST_LETTERS)}…[${text.length} chars]`
}

function decodedBytes(letters: number): number {
  return Math.round((letters * 3) / 4)
}

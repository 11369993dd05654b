const DIGITS = utf8('ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/')
const FILL = '='.charCodeAt(0)

/** Standard base64, with its "=". `btoa` takes a second for a frame with a photo. */
export function toBase64(bytes: Uint8Array): string {
  const text = new Uint8Array(Math.ceil(bytes.length / 3) * 4).fill(FILL)
  const digit = (value: number) => DIGITS[value & 63] ?? FILL
  for (let from = 0, to = 0; from < bytes.length; from += 3, to += 4) {
    const remaining = bytes.length - from
    const group =
      ((bytes[from] ?? 0) << 16) | ((bytes[from + 1] ?? 0) << 8) | (bytes[from + 2] ?? 0)
    text[to] = digit(group >> 18)
    text[to + 1] = digit(group >> 12)
    if (remaining > 1) text[to + 2] = digit(group >> 6)
    if (remaining > 2) text[to + 3] = digit(group)
  }
  return fromUtf8(text)
}

/** The "=" may be missing. Throws on anything else that isn’t standard base64, blanks too. */
export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  let end = text.length
  while (text[end - 1] === '=') end--
  const digits = text.slice(0, end)
  if (end % 4 === 1 || /[^A-Za-z0-9+/]/.test(digits)) throw new Error('not base64')

  const binary = atob(digits)
  const bytes = new Uint8Array(binary.length)
  for (let at = 0; at < bytes.length; at++) bytes[at] = binary.charCodeAt(at)
  return bytes
}

/** Base64 as links carry it: "-" and "_" for "+" and "/", and no "=". */
export function toBase64Url(bytes: Uint8Array): string {
  return toBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
}

export function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

export function utf8(text: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(text)
}

/** Throws on bytes that aren’t UTF-8. */
export function fromUtf8(bytes: Uint8Array): string {
  return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes)
}

/**
 * What is signed or hashed of a record: its values as one compact JSON list. The first is a
 * tag that names the record and its version, so that no signature serves for another record.
 */
export function listBytes(values: readonly [tag: string, ...unknown[]]): Uint8Array<ArrayBuffer> {
  return utf8(JSON.stringify(values))
}

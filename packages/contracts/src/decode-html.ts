const NAMED = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', ' '],
  ['mdash', '—'],
  ['ndash', '–'],
  ['hellip', '…'],
  ['rsquo', '’'],
  ['lsquo', '‘'],
  ['rdquo', '”'],
  ['ldquo', '“'],
  ['copy', '©'],
])

const BEYOND_UNICODE = 0x110000

/** The text with its character references replaced, once; one that it doesn’t know stays. */
export function decodeHtml(text: string): string {
  return text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (reference, hex, decimal, name) => {
    if (name) return NAMED.get(name.toLowerCase()) ?? reference
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal)
    return code > 0 && code < BEYOND_UNICODE ? String.fromCodePoint(code) : reference
  })
}

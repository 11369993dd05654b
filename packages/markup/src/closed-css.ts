/** Letters may be written as their numbers: `\75 rl(…)` is `url(…)`. */
const WRITTEN_LETTER = /\\(?:0{0,4}([4-7][0-9a-f])(?:\r\n|\s)?|([g-z]))/gi
const IMPORT = /@import\b(?:"[^"]*"|'[^']*'|[^;"'])*;?/gi
const ADDRESS = /\b(?:url|image-set)\(\s*("[^"]*"|'[^']*'|[^)]*)[^)]*\)?/gi

/**
 * Styles that load nothing: without imports, and with addresses only of the drawing’s own parts,
 * such as `url(#shade)`, or with `data` also of what is written out in them.
 */
export function closedCss(css: string, { data }: { data: boolean }): string {
  const own = data ? /^["']?\s*(?:#|data:)/i : /^["']?\s*#/
  return css
    .replace(WRITTEN_LETTER, (written, code?: string, letter?: string) => {
      const plain = letter ?? String.fromCodePoint(Number.parseInt(code ?? '', 16))
      return /[a-z]/i.test(plain) ? plain : written
    })
    .replace(IMPORT, '')
    .replace(ADDRESS, (whole, address: string) => (own.test(address) ? whole : 'none'))
}

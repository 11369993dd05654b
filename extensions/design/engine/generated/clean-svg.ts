/**
 * An SVG as a design may hold it; undefined for a text without one. Icons take the text’s colour
 * and lose their styles; `art` keeps them.
 */
export function cleanSvg(_text: string, _kind: 'icon' | 'art' = 'icon'): string | undefined {
  throw new Error('not here yet')
}

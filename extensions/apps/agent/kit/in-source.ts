import { MARK_SAYS } from './look-tables.ts'

/*
 * What the kit takes out of a source of the app. These read the forms in which those sources are
 * written, one declaration a line; they aren’t parsers.
 */

/** An exported type with the comment above it; "" when there is none of that name. */
export function typeOf(source: string, name: string): string {
  const at = source.search(new RegExp(`^export type ${name}\\b`, 'm'))
  if (at < 0) return ''
  const before = source.slice(0, at)
  const comment = before.endsWith('*/\n') ? before.lastIndexOf('/**') : at
  const end = source.indexOf('\n\n', at)
  return source.slice(comment, end < 0 ? undefined : end).trim()
}

/** The variables that the `:root` block of a stylesheet defines. */
export function tokensIn(css: string): string[] {
  const [, block = ''] = /:root \{(.*?)^\}/ms.exec(css) ?? []
  return namesIn(block, /^\s*(--[\w-]+):/gm)
}

export function classesIn(css: string): string[] {
  return [...new Set(namesIn(css, /\.([a-z][\w-]*)/gi))]
}

/** The marks that an extension is told of, as far as the source defines them. */
export function marksIn(source: string): string[] {
  const names = [
    ...namesIn(source, /^export const (\w+) = '/gm),
    ...namesIn(source, /^\s+(\w+): '</gm),
  ]
  return Object.keys(MARK_SAYS).filter((name) => names.includes(name))
}

/** The logo that an `extension.ts` holds; "" when it has none in single quotes. */
export function logoIn(source: string): string {
  return /\blogo:\s*'([^']*)'/.exec(source)?.[1] ?? ''
}

/** The window’s type family; undefined when the body sets none. */
export function fontIn(css: string): string | undefined {
  return /^body \{[^}]*?\bfont-family:\s*([^;}]+)/m.exec(css)?.[1]?.trim()
}

function namesIn(text: string, pattern: RegExp): string[] {
  return [...text.matchAll(pattern)].map(([, name = '']) => name)
}

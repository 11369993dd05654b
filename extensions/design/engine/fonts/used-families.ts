import { list } from 'postcss'
import type { FontFamily, SourceText } from '../types/folder.ts'
import { sameName, shipped } from './shipped.ts'
import { isSystem } from './system-families.ts'

const COMMENT = /\/\*[\s\S]*?(?:\*\/|$)/g
const DECLARED = /(?:^|[;{\s])(font-family|font|--(?:type|font)-[\w-]+)\s*:\s*([^;{}]*)/gi
const IN_SCRIPT = /\bfontFamily['"]?\s*:\s*(?:"([^"]*)"|'([^']*)'|`([^`]*)`)/g

/** The families that sources name, in the order first met and as written. */
export function usedFamilies(files: readonly SourceText[]): string[] {
  const values = files.flatMap(({ path, text }) => {
    return path.endsWith('.css') ? valuesInCss(text) : valuesInScript(text)
  })
  return [...new Set(values.flatMap(familiesIn))]
}

function valuesInCss(css: string) {
  return [...css.replace(COMMENT, '').matchAll(DECLARED)].flatMap(([, property, value = '']) => {
    return property?.toLowerCase() === 'font' && value.startsWith('var(') ? [] : [value]
  })
}

function valuesInScript(source: string) {
  return [...source.matchAll(IN_SCRIPT)].map(([, ...values]) => values.find(Boolean) ?? '')
}

/**
 * The families in one CSS value, without their quotes: a list of families, a `font` shorthand or a
 * type role. Generic ones are among them.
 */
export function familiesIn(value: string): string[] {
  return list.comma(value).flatMap((part, index) => {
    const words = list.space(part).filter((word) => !word.startsWith('!'))
    // Of a shorthand, what follows the last number, such as the size in `600 48px/1.1 Inter`.
    const size = index === 0 ? words.findLastIndex((word) => /^[\d.+/]|^[\w-]+\(/.test(word)) : -1
    const name = words.slice(size + 1).join(' ')
    const family = name.replace(/^(["'])(.*)\1$/, '$2')
    return family ? [family] : []
  })
}

/** Those of the names that the design can’t load. Naming a shipped family is enough to get it. */
export function unknownFamilies(
  used: readonly string[],
  families: readonly FontFamily[],
): string[] {
  const loadable = [...families, ...shipped()]
  return used.filter((name) => {
    return !isSystem(name) && !loadable.some(({ family }) => sameName(family, name))
  })
}

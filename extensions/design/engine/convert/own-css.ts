import { type Container, parse } from 'postcss'

/** A page’s styles without the variables that it shared, which the design’s tokens hold. */
export function ownCss(css: string): string {
  return atTop(withoutShared(css)).trim()
}

/** Its pictures, which every address names from the top of the design. */
export function atTop(css: string): string {
  return css.replace(/(url\(\s*["']?)(?=pictures\/)/g, '$1/')
}

/** What else a page sets on its root stays: all its sizes may rest on the one that is there. */
function withoutShared(css: string): string {
  try {
    const sheet = parse(css)
    sheet.walkRules(':root', (rule) => {
      rule.walkDecls(/^--/, (declaration) => void declaration.remove())
      let empty: Container | undefined = rule
      while (empty && empty !== sheet && empty.nodes?.length === 0) {
        const { parent } = empty
        empty.remove()
        empty = parent as Container | undefined
      }
    })
    return sheet.toString()
  } catch {
    // Browsers read what this parser refuses, and of such a page no variable was shared.
    return css
  }
}

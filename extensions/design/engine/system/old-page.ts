import { type DefaultTreeAdapterTypes, parse as parseHtml } from 'parse5'
import { parse as parseCss } from 'postcss'

type HtmlNode = DefaultTreeAdapterTypes.Node

/** The variables that an old HTML page declares under `:root`, each with its first value. */
export function varsOf(html: string): { name: string; value: string }[] {
  const values = new Map<string, string>()
  try {
    parseCss(stylesOf(html)).walkRules((rule) => {
      if (!rule.selectors.includes(':root')) return
      rule.walkDecls(/^--/, ({ prop, value }) => {
        if (!values.has(prop)) values.set(prop, value.trim())
      })
    })
  } catch {
    return []
  }
  return [...values].map(([name, value]) => ({ name, value }))
}

function stylesOf(html: string) {
  const styles: string[] = []
  // Not by recursion: a page may nest deeper than the stack goes.
  const left: HtmlNode[] = [parseHtml(html)]
  for (let node = left.pop(); node; node = left.pop()) {
    if (!('childNodes' in node)) continue
    if (node.nodeName === 'style') styles.push(node.childNodes.map(textOfNode).join(''))
    else left.push(...node.childNodes.toReversed())
  }
  return styles.join('\n')
}

function textOfNode(node: HtmlNode) {
  return 'value' in node ? node.value : ''
}

import { type DefaultTreeAdapterTypes, parse as parseHtml } from 'parse5'
import { parse as parseCss } from 'postcss'

type HtmlNode = DefaultTreeAdapterTypes.Node

/** The variables that an old HTML page declares under `:root`, each with its first value. */
export function varsOf(html: string): { name: string; value: string }[] {
  const values = new Map<string, string>()
  try {
    parseCss(styleTexts(html)).walkRules((rule) => {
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

function styleTexts(html: string) {
  const styles: string[] = []
  // Not by recursion: a page may nest deeper than the stack goes.
  const stack: HtmlNode[] = [parseHtml(html)]
  for (let node = stack.pop(); node; node = stack.pop()) {
    if (!('childNodes' in node)) continue
    if (node.nodeName === 'style') styles.push(node.childNodes.map(textOfNode).join(''))
    else stack.push(...node.childNodes.toReversed())
  }
  return styles.join('\n')
}

function textOfNode(node: HtmlNode) {
  return 'value' in node ? node.value : ''
}

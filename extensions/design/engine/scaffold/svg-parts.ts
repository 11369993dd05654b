import { escaped, readAsFile } from '#packages/markup'

/** What React calls them. All others keep their names. */
const IN_REACT: Readonly<Record<string, string>> = {
  'stroke-width': 'strokeWidth',
  'stroke-linecap': 'strokeLinecap',
  'stroke-linejoin': 'strokeLinejoin',
  'fill-rule': 'fillRule',
  'clip-rule': 'clipRule',
  'stroke-miterlimit': 'strokeMiterlimit',
  viewbox: 'viewBox',
}

/** An icon as its root’s attributes, which React takes as props, and the markup inside. */
export function svgParts(svg: string): [attributes: Record<string, string>, inside: string] {
  const { tags } = readAsFile(svg)
  const [root] = tags
  if (root?.name !== 'svg' || root.start > 0 || root.elementEnd < svg.length) {
    return [{ viewBox: '0 0 24 24' }, '']
  }
  const attributes: Record<string, string> = {}
  for (const { start, end, value } of root.attributes) {
    const [name = ''] = svg.slice(start, end).split(/[\s=]/, 1)
    if (svg[end - 1] === '"') attributes[IN_REACT[name] ?? name] = value
  }
  const inside = svg.slice(root.end, tags.at(-1)?.start).trim()
  const { style, ...props } = attributes
  // React takes no style as a text.
  return style ? [props, `<g style="${escaped(style)}">${inside}</g>`] : [props, inside]
}

import { edited, escaped, readAsFile } from '#packages/markup'

/**
 * An icon whose ids have its name in front, with all that points at them: two icons on one page may
 * each have a gradient “a”, and both would take the first one’s colours.
 */
export function withOwnIds(svg: string, name: string): string {
  const attributes = readAsFile(svg).tags.flatMap((tag) => tag.attributes)
  const ids = new Set(attributes.flatMap((each) => (each.name === 'id' ? [each.value] : [])))
  const own = (id: string) => (ids.has(id) ? `${name}-${id}` : id)

  const edits = attributes.flatMap(({ name: kind, value, start, end }) => {
    const pointing = value.replace(
      /(url\(\s*["']?#)([^"')\s]+)/g,
      (_, before, id) => before + own(id),
    )
    const isLink = kind === 'href' && value.startsWith('#')
    const changed = kind === 'id' ? own(value) : isLink ? `#${own(value.slice(1))}` : pointing
    if (changed === value) return []
    const [written] = svg.slice(start, end).split(/[\s=]/, 1)
    return [{ start, end, text: `${written}="${escaped(changed)}"` }]
  })
  return edited(svg, edits)
}

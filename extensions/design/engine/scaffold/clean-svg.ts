import {
  type Attribute,
  cleanMarkup,
  type Edit,
  edited,
  escaped,
  readAsFile,
  type Tag,
  withoutAttribute,
} from '#packages/markup'

type SvgKind = 'icon' | 'art'

const WORDS = new Set(['title', 'desc', 'metadata'])
const BLACK = new Set(['#000000', '#000', 'black'])
/** Whoever shows the drawing says how large it is. */
const NOT_ON_ROOT = new Set(['viewbox', 'width', 'height', 'xmlns'])
/** An icon’s would meet others on the page; those of art are what its styles go by. */
const NOT_ON_ICON = new Set([...NOT_ON_ROOT, 'class', 'id'])

/**
 * An SVG as a design may hold it; undefined for a text without one. Black becomes the text’s
 * colour. An icon goes without its style sheets, which would reach the whole page; `art` is a file
 * of its own and keeps them.
 */
export function cleanSvg(text: string, kind: SvgKind = 'icon'): string | undefined {
  const { tags } = readAsFile(text)
  const first = tags.findIndex(({ name, prefix }) => name === 'svg' && !prefix)
  const root = tags[first]
  if (!root) return undefined

  const edits = tags.slice(first + 1).flatMap((tag) => tagEdits(text, tag, kind))
  const drawing = rootTag(text, root, kind) + edited(text, [{ start: 0, end: root.end }, ...edits])
  const folded = drawing.replace(/\s+/g, ' ')
  return cleanMarkup(folded, kind === 'icon' ? 'drawing' : 'art').trim() || undefined
}

function tagEdits(text: string, tag: Tag, kind: SvgKind): Edit[] {
  if (tag.kind === 'end') return []
  if (tag.prefix || WORDS.has(tag.name) || (kind === 'icon' && tag.name === 'style')) {
    return [{ start: tag.start, end: tag.elementEnd }]
  }
  return tag.attributes.flatMap((attribute) => {
    const cleanText = attributeText(text, attribute, tag)
    if (cleanText === undefined) return [withoutAttribute(text, attribute)]
    return cleanText === text.slice(attribute.start, attribute.end)
      ? []
      : [{ ...attribute, text: cleanText }]
  })
}

/** The opening tag, written anew. Without a `viewBox` the drawing would only fit its first size. */
function rootTag(text: string, root: Tag, kind: SvgKind) {
  const { viewbox, width, height } = Object.fromEntries(
    root.attributes.filter(({ prefix }) => !prefix).map(({ name, value }) => [name, value]),
  )
  const unwanted = kind === 'icon' ? NOT_ON_ICON : NOT_ON_ROOT
  const attributes = [
    attributeOf('viewBox', viewbox ?? sizeBox(width, height)),
    ...root.attributes
      .filter(({ name }) => !unwanted.has(name))
      .map((attribute) => attributeText(text, attribute, root)),
  ]
  return `<svg ${attributes.filter((attribute) => attribute !== undefined).join(' ')}>`
}

function sizeBox(width = '', height = '') {
  const sizes = [width, height].map((size) => /^\s*(\d*\.?\d+)(?:px)?\s*$/.exec(size)?.[1])
  return sizes.every((size) => Number(size) > 0) ? `0 0 ${sizes.join(' ')}` : undefined
}

/** An attribute in double quotes, without prefix and black; undefined for one that goes. */
function attributeText(text: string, attribute: Attribute, tag: Tag) {
  const { name, prefix, value } = attribute
  if ((name === 'fill' || name === 'stroke') && BLACK.has(value.trim().toLowerCase())) {
    return attributeOf(name, 'currentColor')
  }
  const source = text.slice(attribute.start, attribute.end)
  if (!prefix && source.endsWith('"')) return source
  if (!prefix) return attributeOf(source.split(/[\s=]/, 1)[0], value)
  // Without its namespace no file may name it, and an SVG of today needs none.
  const twin = tag.attributes.some((other) => other.name === 'href' && !other.prefix)
  return prefix === 'xlink' && name === 'href' && !twin ? attributeOf(name, value) : undefined
}

function attributeOf(name = '', value?: string) {
  return value === undefined ? undefined : `${name}="${escaped(value)}"`
}

import type { Attribute, Tag } from './read-tags.ts'

/** Elements that show another document, whose scripts would run. */
const FRAMES = new Set(['iframe', 'frame', 'object', 'embed', 'applet'])

const ADDRESSES = new Set([
  'href',
  'src',
  'srcset',
  'data',
  'action',
  'formaction',
  'poster',
  'background',
])

/** Whether an attribute runs something, or leads the page to what does. */
export function runs(tag: Tag, { name, value }: Attribute): boolean {
  if (/^on[a-z]/.test(name) || name === 'srcdoc') return true
  if (FRAMES.has(tag.name) && (name === 'src' || name === 'data')) return true
  // All later scripts of the page would come from there.
  if (tag.name === 'base' && name === 'href') return true
  if (name === 'http-equiv') return value.trim().toLowerCase() === 'refresh'
  // An animation can set what may not stand there.
  if (name === 'attributename') return /(?:^|:)\s*(?:href|on\w*)\s*$/i.test(value)
  if (!ADDRESSES.has(name)) return false
  // Browsers pass over blanks and control characters in an address.
  const address = value.replace(/[^!-~]/g, '').toLowerCase()
  return /^(?:javascript|vbscript):/.test(address) || (tag.name === 'use' && isData(address))
}

/** Whether an attribute of a drawing names something outside it. */
export function leadsOut(tag: Tag, { name, value }: Attribute): boolean {
  const address = value.trim().toLowerCase()
  if (!ADDRESSES.has(name) || address.startsWith('#')) return false
  const picture = /^data:image\/(svg)?/.exec(address)
  // An SVG is only a picture where it is shown as one.
  return !picture || (picture[1] !== undefined && tag.name !== 'image' && tag.name !== 'feimage')
}

function isData(address: string) {
  return address.startsWith('data:')
}

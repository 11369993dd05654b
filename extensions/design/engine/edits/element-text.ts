import { badInput, TessaryError } from '#packages/contracts'
import type { Tag } from './tag.ts'

export type ElementChange = { value: string | number | boolean } & (
  | { field: 'words' }
  | { field: 'prop'; prop: string }
)

/** A source with one element changed. */
export interface NewText {
  text: string
  /** For the version’s line: "“Buy now”" or "disabled on". */
  did: string
}

const MOST_WORDS = 400
const MOST_VALUE = 200

/** Replaces the words between an element’s tags, when they are nothing but words. */
export function withWords(
  text: string,
  { name, end, self }: Tag,
  { value }: Pick<ElementChange, 'value'>,
): NewText {
  if (self) throw new TessaryError('That has no words of its own.', { status: 409 })
  const close = text.indexOf(`</${name}`, end)
  const old = text.slice(end, close)
  if (close < 0 || /[<{]/.test(old)) {
    throw new TessaryError('Those words are written by code, not as plain words.', {
      fix: 'Ask for the change in the request box.',
      status: 409,
    })
  }
  const words = String(value)
    .replace(/[<>{}]/g, '')
    .slice(0, MOST_WORDS)
  const start = end + old.length - old.trimStart().length
  const stop = Math.max(start, end + old.trimEnd().length)
  return { text: text.slice(0, start) + words + text.slice(stop), did: `“${words}”` }
}

/** Sets one prop of an element, in the place where it has it already. */
export function withProp(
  text: string,
  { attributes, end, self }: Tag,
  { prop, value }: { prop: string; value: ElementChange['value'] },
): NewText {
  if (!/^[a-z][\w-]*$/i.test(prop) || prop === 'children') {
    throw badInput('That can’t be changed here.')
  }
  const attribute = propText(prop, value)
  const did = typeof value === 'boolean' ? `${prop} ${value ? 'on' : 'off'}` : `${prop} “${value}”`
  const there = attributes.find(({ name }) => name === prop)
  if (there) return { text: text.slice(0, there.start) + attribute + text.slice(there.end), did }

  const close = self ? '/>' : '>'
  const before = text.slice(0, end - close.length).trimEnd()
  return { text: `${before} ${attribute}${self ? ' ' : ''}${close}${text.slice(end)}`, did }
}

function propText(prop: string, value: ElementChange['value']) {
  if (value === true) return prop
  if (typeof value !== 'string') return `${prop}={${value}}`
  const short = value.slice(0, MOST_VALUE)
  return /["{}\r\n]/.test(short) ? `${prop}={${JSON.stringify(short)}}` : `${prop}="${short}"`
}

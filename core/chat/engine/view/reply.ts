import { present, type ThingRef } from '#packages/contracts'
import type { Identity } from '#packages/engine'
import { linkTo } from '../words/places.ts'

export interface Paragraphs {
  paras: string[]
  list?: string[]
  after?: string[]
}

const MARKER = /^(?:[-*•]|\d+[.)])\s+/

/** A reply’s text as paragraphs, with its first list apart. */
export function paragraphsOf(text: string): Paragraphs {
  const paras: string[] = []
  const after: string[] = []
  let list: string[] | undefined
  for (const block of text.replaceAll('\r', '').split(/\n{2,}/)) {
    const lines = block.trim().split('\n')
    if (!lines[0]) continue
    if (!list && lines.every((line) => MARKER.test(line))) {
      list = lines.map((line) => line.replace(MARKER, ''))
    } else (list ? after : paras).push(lines.join(' '))
  }
  return present({ paras, list, after: after.length > 0 ? after : undefined })
}

/** A reply with the things that it came with, linked to their app when they share one. */
export function replyOf(
  text: string,
  made: readonly ThingRef[] = [],
  apps: readonly Identity[] = [],
) {
  const markdown = text.trim()
  const ids = [...new Set(made.map(({ id }) => id))]
  const [app, ...others] = new Set(made.map((thing) => thing.app))
  const link = app !== undefined && others.length === 0 ? linkTo(apps, app) : undefined
  return present({
    markdown,
    ...paragraphsOf(markdown),
    made: ids.length > 0 ? ids : undefined,
    link,
  })
}

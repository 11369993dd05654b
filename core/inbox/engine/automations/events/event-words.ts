import { upperFirst } from '#packages/contracts'
import type { DeclaredEvent } from '#packages/engine'
import { own, type TriggerEvent } from '#packages/workflow'
import { type Events, keyOf } from './declared-events.ts'

/** What a program listens to, in words: “A new mail, in INBOX”. */
export function whenWords(whens: TriggerEvent[], events: Events): string {
  if (whens.length === 0) return 'Not said yet'
  const words = whens.map((when) => triggerWords(when, events)).join(', or ')
  return upperFirst(words)
}

function triggerWords(when: TriggerEvent, events: Events) {
  const key = keyOf(when)
  const filters = Object.entries(when.filters).map(([name, value]) => {
    if (name === 'in') return `in ${value}`
    if (value === 'true') return `${name}: yes`
    return value === 'false' ? `${name}: no` : `${name} ${value}`
  })
  return [own(events, key)?.words ?? key, ...filters].join(', ')
}

/** All that whoever writes a program needs of an event. */
export function eventLine(key: string, event: DeclaredEvent): string {
  const filters = filterWords(event, Object.keys(event.filters)) || 'none'
  return `${key} (${event.words}): filters ${filters}; fields ${fieldWords(event, Object.keys(event.fields))}`
}

/** Filters with what they take. */
export function filterWords({ filters }: DeclaredEvent, names: string[]): string {
  return names.map((name) => `${name} (${own(filters, name)})`).join(', ')
}

/** Fields, the compound ones with their shape. */
export function fieldWords({ shapes = {} }: DeclaredEvent, names: string[]): string {
  return names.map((name) => [name, own(shapes, name)].filter(Boolean).join(' ')).join(', ')
}

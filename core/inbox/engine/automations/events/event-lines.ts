import type { DeclaredEvent } from '#packages/engine'
import type { Events } from './declared-events.ts'
import { eventLine, fieldWords, filterWords } from './event-words.ts'

type Entry = [key: string, event: DeclaredEvent]

/** From so many on, what the events of one story share is said once. */
const GROUP = 3

/** Every event, for whoever writes a program: a line each, and one for what several share. */
export function eventLines(events: Events): string[] {
  const groups = Map.groupBy(Object.entries(events), ([key]) => key.replace(/\.[^.]*$/, ''))
  return [...groups].flatMap(([name, group]) => groupLines(name, group))
}

function groupLines(name: string, group: Entry[]): string[] {
  const [[, first]] = group as [Entry]
  const filters = Object.keys(first.filters).filter(inAll(group, 'filters'))
  const fields = Object.keys(first.fields).filter(inAll(group, 'fields'))
  if (group.length < GROUP || fields.length === 0) {
    return group.map(([key, event]) => eventLine(key, event))
  }
  const shared = `filters ${filterWords(first, filters) || 'none'}; fields ${fieldWords(first, fields)}`
  return [
    `${name}.* (each of the ${group.length} below): ${shared}`,
    ...group.map(([key, event]) => {
      const own = [
        ['filters', filterWords(event, othersThan(filters, event.filters))],
        ['fields', fieldWords(event, othersThan(fields, event.fields))],
      ].filter(([, words]) => words !== '')
      const more = own.map(([what, words]) => `also ${what} ${words}`).join('; ')
      return `${key} (${event.words})${more && `: ${more}`}`
    }),
  ]
}

function inAll(group: Entry[], what: 'filters' | 'fields') {
  return (name: string) => group.every(([, event]) => Object.hasOwn(event[what], name))
}

function othersThan(shared: string[], all: Record<string, string>) {
  return Object.keys(all).filter((name) => !shared.includes(name))
}

import { present } from '#packages/contracts'
import type { DeclaredEvent } from '#packages/engine'
import { own } from '#packages/workflow'
import { storyHead } from '../../stories/story.ts'
import type { InboxItem } from '../../types.ts'
import { ownValues } from './event-item.ts'
import { isReadField, valueInRead } from './origin-read.ts'

/** The item as a program reads it for one event: a value for each field, null for none. */
export function eventItem(
  item: InboxItem,
  { origin, fields, raises }: DeclaredEvent,
  read?: unknown,
): Record<string, unknown> {
  const raisedValues = raises && ownValues(raises, item, read)
  return Object.fromEntries(
    Object.entries(fields).map(([name, kind]) => {
      const fromRead = isReadField(origin, name)
      const value =
        (raisedValues && own(raisedValues, name)) ??
        (fromRead ? valueInRead(item, name, read) : keptValue(item, name, kind))
      return [name, value ?? null]
    }),
  )
}

/** What the Inbox kept of a field; undefined where it keeps no such thing. */
export function keptValue(item: InboxItem, name: string, kind?: string): unknown {
  switch (name) {
    case 'text':
    case 'body':
      return item.text
    case 'by':
    case 'from': {
      const { name, handle, id, email } = item.from
      return present({ name, handle, id, email })
    }
    case 'place':
    case 'link':
    case 'at':
    case 'thread':
    case 'subject':
      return item[name]
    case 'title':
      return titleIn(item)
    case 'number': {
      const digits = /#(\d+)$/.exec(item.thread)?.[1]
      return kind === 'number' && digits ? Number(digits) : digits
    }
    default:
      return undefined
  }
}

/** The subject without the number or short id that its service puts in front. */
function titleIn(item: InboxItem): string {
  const subject = item.subject ?? storyHead(item)?.subject ?? item.text.split('\n', 1)[0] ?? ''
  if (item.service === 'github') return subject.replace(/^#\d+\s/, '')
  return item.service === 'sentry' ? subject.replace(/^\S+\s/, '') : subject
}

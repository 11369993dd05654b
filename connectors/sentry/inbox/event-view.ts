import { isRecord, present } from '#packages/contracts'
import type { SentryEvent, SentryFrame } from '../client/types.ts'
import { codeOf, fileOf, messageOf, stackOf, valuesOf } from '../issues/event.ts'
import { timeIn } from './time-in.ts'

/** What happened shortly before an event. */
interface Crumb {
  timestamp?: unknown
  category?: unknown
  type?: unknown
  message?: unknown
  level?: unknown
  data?: unknown
}

/** An event with its whole stack, and what led to it. */
export function eventView(event: SentryEvent) {
  return present({
    at: timeIn(event.dateCreated),
    message: messageOf(event),
    frames: stackOf(event).map(frameRow),
    crumbs: valuesOf<Crumb>(event, 'breadcrumbs').map(crumbRow),
    tags: (event.tags ?? []).map(({ key, value }) => [key, String(value ?? '')]),
  })
}

function frameRow(frame: SentryFrame) {
  return present({
    fn: frame.function || '?',
    file: fileOf(frame),
    line: frame.lineNo ?? undefined,
    mine: Boolean(frame.inApp),
    code: codeOf(frame)?.trimEnd() || undefined,
  })
}

function crumbRow(crumb: Crumb) {
  const { timestamp, category, type, level } = crumb
  return present({
    at: timeIn(timestamp),
    kind: String(category || type || 'default'),
    text: crumbText(crumb),
    level: level ? String(level) : undefined,
  })
}

function crumbText({ message, data }: Crumb) {
  if (message) return String(message)
  if (!isRecord(data)) return ''
  const { method, url, status_code: status, from, to } = data
  if (url) return [method, url, status && `· ${status}`].filter(Boolean).join(' ')
  return from || to ? `${from ?? ''} → ${to ?? ''}` : ''
}

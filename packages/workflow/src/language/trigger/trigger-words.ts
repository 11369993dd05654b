import type { Trigger, TriggerEvent, TriggerEvery, TriggerInbox } from '../../graph.ts'
import { listed } from '../words.ts'

/** “every day at 08:00, or a webhook (not here yet)”; “by hand only” without a trigger. */
export function triggerWords(trigger: Trigger | null | undefined): string {
  if (!trigger) return 'by hand only'
  const { every, source, webhook, inbox, event } = trigger
  const sources = trigger.sources ?? (source ? [source] : [])
  const events = trigger.events ?? (event ? [event] : [])
  return [
    ...(every ? [everyWords(every)] : []),
    ...sources.map(({ kind, id, what }) => (kind === 'files' ? what : `${what} in ${id}`)),
    ...(webhook ? ['a webhook (not here yet)'] : []),
    ...events.map(eventWords),
    ...(inbox ? [inboxWords(inbox)] : []),
  ].join(', or ')
}

function everyWords({ minutes, days, at }: TriggerEvery): string {
  if (minutes !== null) {
    return minutes % 60 === 0 ? each(minutes / 60, 'hour') : each(minutes, 'minute')
  }
  if (days === null) return `weekdays at ${at}`
  return each(days, 'day') + (at === null ? '' : ` at ${at}`)
}

function each(count: number, unit: string): string {
  return count === 1 ? `every ${unit}` : `every ${count} ${unit}s`
}

function eventWords({ origin, kind, filters }: TriggerEvent): string {
  const only = Object.entries(filters).map(([filter, value]) => `${filter} ${value}`)
  return `each ${origin}.${kind}${only.length > 0 ? ` (${only.join(', ')})` : ''}`
}

function inboxWords({ from, since }: TriggerInbox): string {
  const begins = { now: 'from when it is approved', always: 'from the start' }
  const when = since === 'now' || since === 'always' ? begins[since] : `from ${since}`
  return `each new item in Inbox${from?.length ? ` from ${listed(from)}` : ''}, ${when}`
}

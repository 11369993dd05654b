import {
  badInput,
  type FunctionContext,
  type Settlement,
  TessaryError,
  timeOf,
} from '#packages/contracts'
import { onlyOnce } from '#packages/engine'
import { CAL, queried } from '../client/addresses.ts'
import { flag, type Gog } from '../client/gog.ts'
import { client } from '../client/index.ts'
import { type CalendarEvent, eventOf } from './event.ts'

const HOUR_MS = 3_600_000
const LOOK_FIRST = 'Look in Google Calendar before adding it again.'

export interface NewEvent {
  title: string
  start: number | string
  end?: number | string | undefined
  where?: string | undefined
  notes?: string | undefined
  /** The addresses of those who get an invitation. */
  with?: string[] | undefined
}

interface TimedEvent extends Omit<NewEvent, 'start' | 'end'> {
  start: string
  end: string
}

/** What the question before a call showed: by the answer, “tomorrow” may be another day. */
const askedEvents = new WeakMap<FunctionContext, TimedEvent>()

/** Shows the event with the times that were understood; one that can’t be read is refused here. */
export function askAboutEvent(event: NewEvent, ctx: FunctionContext): Settlement {
  const timed = timedEvent(event, ctx.now())
  askedEvents.set(ctx, timed)
  return {
    title: `Add “${event.title}” to your calendar?`,
    to: event.with?.join(', ') || 'your calendar',
    card: timed,
  }
}

export async function addEvent(event: NewEvent, ctx: FunctionContext) {
  const timed = askedEvents.get(ctx) ?? timedEvent(event, ctx.now())
  const gog = client.gog()
  const added = await onlyOnce(LOOK_FIRST, gog ? addThroughGog(gog, timed) : addThroughApi(timed))
  return { summary: `Added “${event.title}”`, data: eventOf(added) }
}

function timedEvent(event: NewEvent, now: number): TimedEvent {
  const start = timeOf(event.start, now, { ahead: true })
  if (start === undefined) throw badInput('When does the event start?')
  const end = timeOf(event.end, now, { ahead: true }) ?? start + HOUR_MS
  if (end < start) throw badInput('The event’s end comes before its start.')
  return { ...event, start: new Date(start).toISOString(), end: new Date(end).toISOString() }
}

async function addThroughGog(
  gog: Gog,
  { title, start, end, where, notes, with: guests }: TimedEvent,
) {
  const { event } = await gog.send<{ event?: CalendarEvent }>('calendar.create', [
    ...['calendar', 'create', 'primary', ...flag('--summary', title), '--from', start, '--to', end],
    ...(where ? flag('--location', where) : []),
    ...(notes ? flag('--description', notes) : []),
    ...(guests?.length ? [...flag('--attendees', guests.join(',')), '--send-updates', 'all'] : []),
  ])
  if (event?.id) return event
  throw new TessaryError('Google didn’t say the event was added.', {
    fix: LOOK_FIRST,
    status: 502,
  })
}

function addThroughApi({ title, start, end, where, notes, with: guests = [] }: TimedEvent) {
  const url = guests.length ? queried(CAL, { sendUpdates: 'all' }) : CAL
  const body = {
    summary: title,
    start: { dateTime: start },
    end: { dateTime: end },
    ...(where && { location: where }),
    ...(notes && { description: notes }),
    ...(guests.length && { attendees: guests.map((email) => ({ email })) }),
  }
  return client.api<CalendarEvent>(url, { method: 'POST', body })
}

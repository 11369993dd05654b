import { present } from '#packages/contracts'
import type { InboxView, ViewItem, ViewStore } from '#packages/engine'
import { type CalendarEvent, type Guest, NO_TITLE, timeIn, titleOf } from '../calendar/event.ts'

const ANSWERS = new Map([
  ['accepted', 'yes'],
  ['declined', 'no'],
  ['tentative', 'maybe'],
])

/** An invitation: the event as it is now, or what the Inbox kept of it. */
export function inviteView(item: ViewItem, { read, face }: ViewStore): InboxView {
  const event = read as (CalendarEvent & { readOnly?: true }) | null | undefined
  const common = { origin: 'calendar', kind: 'invitation' }
  if (!event?.id) {
    const { name, pic } = item.from
    return present({
      ...common,
      title: item.subject || NO_TITLE,
      words: withoutFirstParagraph(item.text) || undefined,
      organizer: present({ name, pic }),
      guests: [],
      whole: false,
      presses: event?.readOnly ? undefined : { going: going(item.thread) },
    })
  }

  const { organizer = {}, attendees = [], start, end } = event
  const own = attendees.find(({ self }) => self)
  return present({
    ...common,
    title: titleOf(event),
    start: timeIn(start),
    end: timeIn(end),
    allDay: Boolean(start?.date && !start.dateTime),
    where: event.location || undefined,
    call: event.hangoutLink || undefined,
    words: event.description || undefined,
    organizer: personOf(organizer, face),
    guests: attendees.map((guest) => guestRow(guest, organizer, face)),
    whole: true,
    presses: organizer.self ? undefined : { going: going(event.id) },
    mine: own && answerOf(own.responseStatus),
  })
}

function guestRow(guest: Guest, organizer: Guest, face: ViewStore['face']) {
  const isOrganizer = guest.organizer || (guest.email && guest.email === organizer.email)
  const displayName = guest.displayName || (isOrganizer ? organizer.displayName : undefined)
  return present({
    who: personOf(present({ ...guest, displayName }), face),
    answer: answerOf(guest.responseStatus),
    organizer: isOrganizer ? true : undefined,
  })
}

function personOf({ displayName, email, self }: Guest, face: ViewStore['face']) {
  const name = displayName || email || 'Someone'
  return present({ name, pic: face(email?.toLowerCase()), you: self ? true : undefined })
}

function answerOf(status = '') {
  return ANSWERS.get(status) ?? 'waiting'
}

/** The person adds the answer. */
function going(event: string) {
  return { fn: 'calendar.change_answer', input: { event } }
}

/** An invitation’s text begins with who asks to what; the event’s own words follow a blank line. */
function withoutFirstParagraph(text: string) {
  const end = text.indexOf('\n\n')
  return end < 0 ? '' : text.slice(end).trim()
}

import { count } from '#packages/contracts'
import { CAL_API } from '../client/addresses.ts'
import { client } from '../client/index.ts'

interface CalendarEntry {
  id: string
  summary?: string
  primary?: boolean
  accessRole?: string
}

export async function listCalendars() {
  const gog = client.gog()
  const calendars = gog
    ? (
        await gog.read<{ calendars?: CalendarEntry[] }>([
          ...['calendar', 'calendars', '--max', '100'],
        ])
      ).calendars
    : (
        await client.api<{ items?: CalendarEntry[] }>(
          `${CAL_API}/users/me/calendarList?maxResults=100`,
        )
      ).items
  const rows = (calendars ?? []).map(({ id, summary, primary, accessRole }) => ({
    calendar: summary,
    primary: primary === true,
    access: accessOf(accessRole),
    id,
  }))
  return { summary: count(rows.length, 'calendar'), data: rows }
}

function accessOf(role: string | undefined) {
  if (role === 'owner') return 'yours'
  return role === 'reader' || role === 'freeBusyReader' ? 'read only' : 'can change'
}

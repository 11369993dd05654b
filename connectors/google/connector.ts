import { defineConnector } from '#packages/engine'
import { markOf } from '#packages/models'

export const connector = defineConnector({
  id: 'google',
  name: 'Google',
  logo: markOf('google', 'G', '#2f6fe0'),
  line: 'Gmail, Calendar and Sheets',
  for: ['inbox', 'chat', 'spaces'],
  can: 'Read, find and answer your mail, see and change your calendar, and read your sheets.',
  reads:
    'It reads your mail, calendars and the sheets you name. It sends mail and changes your calendar only when you say so, and never changes a sheet.',
  how: 'Through gog, a Google program on this computer, or with a sign-in client of your own.',
  effort: 2,
  also: ['gmail', 'mail', 'calendar', 'sheets', 'drive'],
  prefixes: ['gmail', 'calendar', 'sheets'],
})

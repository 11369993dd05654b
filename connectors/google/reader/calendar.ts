import { blocked } from '#packages/contracts'
import { defineReader } from '#packages/engine'
import { readInvitation } from '../calendar/invitation.ts'
import { invitationsSince } from '../calendar/invitations.ts'
import { client } from '../client/index.ts'

export const calendar = defineReader({
  identity: client.identity,
  items: invitationsSince,
  // gog reads no single event and answers none: the view shows what the Inbox kept.
  detail: async ({ thread }) => (client.gog() ? { readOnly: true } : readInvitation(thread)),
  async send() {
    throw blocked('Inbox can’t answer an invitation yet.', 'Answer it in Google Calendar.')
  },
})

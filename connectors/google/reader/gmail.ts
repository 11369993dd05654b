import { defineReader, readSince } from '#packages/engine'
import { GMAIL, queried } from '../client/addresses.ts'
import { client } from '../client/index.ts'
import { mailQuery, mails } from '../gmail/mails.ts'
import { answersTo, answerThread, firstMail, mailDetail } from '../gmail/thread.ts'

/** Mails in one page of a look, and in one of reading back. */
const GMAIL_PAGE = 25
const GMAIL_BACK_PAGE = 50

/** Milliseconds between two calls. */
const GMAIL_PACE = 1_000

export const gmail = defineReader({
  identity: client.identity,
  pace: GMAIL_PACE,
  items: (since) =>
    readSince(since, (from) => mails(since, GMAIL_PAGE, from), {
      sleep: client.sleep,
      pace: GMAIL_PACE,
    }),

  async page(since, from) {
    const { items, next, total } = await mails(since, GMAIL_BACK_PAGE, from)
    return { items, next, ...(from === null && total !== undefined && { total }) }
  },

  async count(since) {
    const q = mailQuery(since)
    const gog = client.gog()
    const { resultSizeEstimate: estimate } = await (gog
      ? gog.read<Counted>(['gmail', 'messages', 'search', '--max', '1', '--', q])
      : client.api<Counted>(queried(`${GMAIL}/messages`, { q, maxResults: 1 })))
    return typeof estimate === 'number' ? estimate : null
  },

  async owner() {
    const email = (await client.address())?.trim().toLowerCase()
    return email ? { id: email, name: email, handle: email, email } : null
  },

  first: firstMail,
  detail: mailDetail,
  answersTo,
  send: answerThread,
})

interface Counted {
  resultSizeEstimate?: number
}

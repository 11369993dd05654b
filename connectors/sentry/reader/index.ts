import { blocked } from '#packages/contracts'
import { defineReader } from '#packages/engine'
import { client } from '../client/index.ts'
import { issueDetail } from './detail.ts'
import { countSince, itemsSince, pageBack, SENTRY_PACE } from './pages.ts'

/** The issues that are new, or came back after they were resolved. */
export const reader = defineReader({
  identity: client.identity,
  items: itemsSince,
  page: pageBack,
  pace: SENTRY_PACE,
  count: countSince,
  detail: issueDetail,
  async send() {
    throw blocked(
      'Sentry takes no replies from Inbox.',
      'Open the issue in Sentry to comment on it.',
    )
  },
})

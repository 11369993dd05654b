import { z } from 'zod'
import { defineFunction, present } from '#packages/contracts'
import { manage } from '../engine/saving/manage.ts'

const DOING = {
  stop: 'Stopping a download',
  'try-again': 'Starting a download again',
  remove: 'Taking a download off the list',
  restore: 'Putting a download back on the list',
}

export const fn = defineFunction({
  name: 'downloads.manage',
  tier: 'action',
  says: 'Stop a download, try a failed one again, or take one off the list (the file stays)',
  input: z.object({
    download: z.string().min(1),
    action: z.enum(['stop', 'try-again', 'remove', 'restore']),
  }),
  effect: ['changes'],
  story: {
    doing: ({ action }) => DOING[action],
    done: (_, { summary }) => summary ?? 'Done',
  },
  async run({ download, action }, ctx) {
    const { summary, job } = await manage(download, action, ctx)
    return present({ summary, data: { download }, job })
  },
})

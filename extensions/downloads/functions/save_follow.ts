import { z } from 'zod'
import { defineFunction, present, TASK_JOB } from '#packages/contracts'
import { checkFollow } from '../engine/follows/look.ts'

export const fn = defineFunction({
  name: 'downloads.save_follow',
  tier: 'action',
  says: 'Look at a followed page now and save what is new on it',
  input: z.object({ follow: z.string().min(1) }),
  effect: ['makes'],
  makes: 'file',
  story: {
    doing: () => 'Looking at a follow',
    done: (_, { summary }) => summary ?? 'Looked',
  },
  undo: 'Stop a save while it downloads; nothing of it is kept.',
  background: TASK_JOB,
  run({ follow }, ctx) {
    const { rec, busy, paused, job } = checkFollow(follow, ctx)
    const what = `“${rec.title}”`
    const data = { follow }
    if (busy) return { summary: `Already looking at ${what}`, data }
    if (paused) return { summary: `${what} is paused`, data }
    return present({ summary: `Looking at ${what}`, data, open: '#/downloads', job })
  },
})

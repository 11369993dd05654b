import { z } from 'zod'
import { defineFunction, present, TASK_JOB } from '#packages/contracts'
import { makeFollow } from '../engine/follows/make-follow.ts'
import { EVERY_WORDS, keepWords } from '../engine/follows/words.ts'
import { QUALITIES } from '../engine/reading/formats.ts'

export const fn = defineFunction({
  name: 'downloads.make_follow',
  tier: 'action',
  says: 'Follow a page (a YouTube channel or playlist, a podcast’s feed): it looks every hour, day or week and saves each new video or sound',
  input: z.object({
    link: z.string().min(1),
    as: z.enum(['video', 'sound']).default('video'),
    quality: z.enum(QUALITIES).optional(),
    every: z.enum(['hour', 'day', 'week']).default('day'),
    last: z
      .int()
      .min(0)
      .max(50)
      .optional()
      .describe('also save the newest this many now; 0 or left out: only new ones from now on'),
  }),
  effect: ['makes'],
  makes: 'file',
  story: {
    doing: () => 'Following a page',
    done: (_, { summary }) => summary ?? 'Following',
  },
  undo: 'Stop following it; what it saved stays.',
  background: TASK_JOB,
  async run(input, ctx) {
    const { rec, already, job } = await makeFollow(input, ctx)
    const { id: follow, title, every, last } = rec
    const open = '#/downloads'
    if (already) {
      return { summary: `You already follow “${title}”.`, data: { follow, already }, open }
    }
    const newest = last > 0 ? `; saving the newest ${last} now` : ''
    const summary = `Following “${title}”, ${EVERY_WORDS[every]}, ${keepWords(rec)}${newest}`
    return present({ summary, data: { follow }, open, job })
  },
})

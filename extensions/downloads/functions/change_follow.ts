import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { changeFollow } from '../engine/follows/change-follow.ts'
import { QUALITIES } from '../engine/reading/formats.ts'

export const fn = defineFunction({
  name: 'downloads.change_follow',
  tier: 'action',
  says: 'Change a follow: what it keeps (video or sound), how often it looks, or pause and resume it',
  input: z.object({
    follow: z.string().min(1),
    as: z.enum(['video', 'sound']).optional(),
    quality: z.enum(QUALITIES).optional(),
    every: z.enum(['hour', 'day', 'week']).optional(),
    paused: z.boolean().optional(),
  }),
  effect: ['changes'],
  story: {
    doing({ paused }) {
      if (paused === undefined) return 'Changing a follow'
      return paused ? 'Pausing a follow' : 'Resuming a follow'
    },
    done: (_, { summary }) => summary ?? 'Changed',
  },
  run(input) {
    const { rec, summary } = changeFollow(input)
    return { summary, data: { follow: rec.id } }
  },
})

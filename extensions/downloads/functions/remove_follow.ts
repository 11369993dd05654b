import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { removeFollow } from '../engine/follows/change-follow.ts'

export const fn = defineFunction({
  name: 'downloads.remove_follow',
  tier: 'action',
  says: 'Stop following a page; what it saved stays',
  input: z.object({ follow: z.string().min(1) }),
  effect: ['changes'],
  story: {
    doing: () => 'Stopping a follow',
    done: (_, { summary }) => summary ?? 'Stopped following',
  },
  run({ follow }) {
    const { summary } = removeFollow(follow)
    return { summary, data: { follow } }
  },
})

import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { followsShown } from '../engine/follows/follows-shown.ts'

export const fn = defineFunction({
  name: 'downloads.list_follows',
  tier: 'read',
  says: 'The pages Downloads follows: how often each looks, its last look, what it saved and what that takes on disk',
  input: z.object({}),
  effect: ['reads'],
  story: {
    doing: () => 'Listing follows',
    done: (_, { summary }) => summary ?? 'Listed',
  },
  run() {
    const follows = followsShown()
    const { length } = follows
    const summary = length > 0 ? `Following ${count(length, 'page')}` : 'Not following anything yet'
    return { summary, data: follows }
  },
})

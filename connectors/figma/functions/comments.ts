import { z } from 'zod'
import { count, defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { fileOf } from '../client/file-of.ts'
import { pinnedComments } from '../frames/pinned.ts'

export const fn = defineFunction({
  name: 'figma.comments',
  tier: 'read',
  says: withAccount(
    'The comments on a Figma file, with where each is pinned (its frame and the point on it); `nodes: false` skips reading where pinned nodes sit (one Figma call fewer)',
    ACCOUNT,
  ),
  input: z.object({ link: z.string().min(1), nodes: z.boolean().default(true) }),
  effect: ['reads'],
  needs: ['figma'],
  story: {
    doing: () => 'Reading the Figma file’s comments',
    done: (_, { summary }) => summary || 'Read the comments',
  },
  async run({ link, nodes }) {
    const comments = await pinnedComments(fileOf(link).key, { nodes })
    return { summary: `${count(comments.length, 'comment')} on the file`, data: comments }
  },
})

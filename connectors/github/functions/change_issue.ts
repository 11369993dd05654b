import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { askAbout } from '../changes/ask-about.ts'
import { changeState } from '../changes/state.ts'
import { ACCOUNT } from '../client/account-words.ts'
import { number, repo } from '../client/inputs.ts'

export const fn = defineFunction({
  name: 'github.change_issue',
  app: 'github',
  tier: 'action',
  says: withAccount('Close or reopen a GitHub issue or pull request', ACCOUNT),
  input: z.object({ repo, number, state: z.enum(['open', 'closed']) }),
  effect: ['changes', 'sends'],
  needs: ['github'],
  undo: 'Call it again with the other state.',
  story: {
    doing: ({ state, ...input }) =>
      `${state === 'open' ? 'Reopening' : 'Closing'} #${input.number} in ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Changed its state',
  },
  settle: (input) => askAbout(input, input.state === 'open' ? 'Reopen' : 'Close'),
  run: changeState,
})

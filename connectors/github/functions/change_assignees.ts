import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { askAbout } from '../changes/ask-about.ts'
import { changeAssignees } from '../changes/assignees.ts'
import { ACCOUNT } from '../client/account-words.ts'
import { names, number, repo } from '../client/inputs.ts'

export const fn = defineFunction({
  name: 'github.change_assignees',
  app: 'github',
  tier: 'action',
  says: withAccount(
    'Assign people to a GitHub issue or pull request by their logins (`add`), or take them off (`remove`)',
    ACCOUNT,
  ),
  input: z.object({ repo, number, add: names, remove: names }),
  output: z.object({ assignees: z.array(z.string()) }),
  effect: ['changes', 'sends'],
  needs: ['github'],
  undo: 'Call it again with `add` and `remove` swapped.',
  story: {
    doing: (input) => `Changing who #${input.number} in ${input.repo} is assigned to`,
    done: (_, { summary }) => summary ?? 'Changed who is assigned',
  },
  settle: ({ add, remove, ...issue }) =>
    askAbout(issue, 'Change who is assigned to', { add, remove }),
  run: changeAssignees,
})

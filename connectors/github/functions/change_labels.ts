import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { askAbout } from '../changes/ask-about.ts'
import { changeLabels } from '../changes/labels.ts'
import { ACCOUNT } from '../client/account-words.ts'
import { names, number, repo } from '../client/inputs.ts'

export const fn = defineFunction({
  name: 'github.change_labels',
  app: 'github',
  tier: 'action',
  says: withAccount(
    'Put labels on a GitHub issue or pull request (`add`), or take them off (`remove`)',
    ACCOUNT,
  ),
  input: z.object({ repo, number, add: names, remove: names }),
  output: z.object({ labels: z.array(z.string()) }),
  effect: ['changes', 'sends'],
  needs: ['github'],
  undo: 'Call it again with `add` and `remove` swapped.',
  story: {
    doing: (input) => `Changing the labels of #${input.number} in ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Changed its labels',
  },
  settle: ({ add, remove, ...issue }) => askAbout(issue, 'Change the labels of', { add, remove }),
  run: changeLabels,
})

import { z } from 'zod'
import { fork } from '../../data/fork.ts'
import { hashOfTab } from '../../tabs/address.ts'
import { rename } from '../../views/change-experiment.ts'
import { action } from './front-row.ts'

const experiment = z.string().min(1)

export const EXPERIMENT_FRONTS = {
  change_experiment: action({
    says: 'Rename an experiment of Lab: its question.md, its chat and its folder',
    input: z.object({ experiment, title: z.string() }),
    output: z.object({ experiment: z.string(), title: z.string() }),
    effect: ['changes'],
    undo: 'Give it its old name again.',
    doing: () => 'Renaming an experiment',
    async run({ experiment: id, title: wish }) {
      const title = await rename(id, wish)
      const data = { experiment: id, title }
      return { summary: `It is called “${title}” now`, open: hashOfTab(id), data }
    },
  }),

  make_fork: action({
    says: 'Fork an experiment of Lab: a new one begins with a copy of its files, and an empty log. A question gives it a title of its own',
    input: z.object({ experiment, question: z.string().optional() }),
    effect: ['makes'],
    undo: 'Delete the fork.',
    doing: () => 'Forking an experiment',
    async run({ experiment: id, question }) {
      const { line, ...data } = await fork(id, { question })
      return { summary: line, open: hashOfTab(data.experiment), data }
    },
  }),
}

import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { labelsOf } from '../engine/organize/labels.ts'

const SECTION = z.object({ name: z.string(), count: z.number() })
const LABEL = z.object({
  label: z.string(),
  count: z.number(),
  fresh: z.number(),
  sections: z.array(SECTION),
})

export const fn = defineFunction({
  name: 'inbox.list_labels',
  tier: 'read',
  says: 'The labels in Inbox, each with its sections and how many messages wait under it',
  input: z.object({}),
  output: z.array(LABEL),
  effect: ['reads'],
  story: {
    doing: () => 'Reading the labels in Inbox',
    done: (_, { summary }) => summary ?? 'Read the labels',
  },
  run(_, { now }) {
    const data = labelsOf(now())
    return { summary: data.length ? count(data.length, 'label') : 'No labels yet', data }
  },
})

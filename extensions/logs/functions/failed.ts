import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { failed } from '../engine/lists.ts'

export const fn = defineFunction({
  name: 'logs.failed',
  tier: 'read',
  says: 'Failed runs you haven’t seen, each with its fix',
  input: z.object({}),
  effect: ['reads'],
  story: {
    doing: () => 'Looking for what failed',
    done: (_, { summary }) => summary || 'Looked for what failed',
  },
  run() {
    const data = failed()
    const n = data.length
    const summary = n
      ? `${count(n, 'failed run')} you haven’t seen.`
      : 'Nothing failed that you haven’t seen.'
    return { summary, data }
  },
})

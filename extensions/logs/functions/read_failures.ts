import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { failures } from '../engine/failures.ts'

export const fn = defineFunction({
  name: 'logs.read_failures',
  tier: 'read',
  says: 'The calls models made that failed, added up by function and by the way they failed, with the models that hit them and the newest few as they were',
  input: z.object({ fn: z.string().optional(), examples: z.number().int().min(0).optional() }),
  effect: ['reads'],
  story: {
    doing: () => 'Adding up the calls that failed',
    done: (_, { summary }) => summary || 'Added up the calls that failed',
  },
  run(options) {
    const data = failures(options)
    const { total, got, byFunction } = data
    const [most] = byFunction
    const summary = most
      ? `${count(total, 'call')} failed, ${got} of them got round; the most: ${most.fn} (${most.count}).`
      : 'No call has failed.'
    return { summary, data }
  },
})

import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { functionsFor } from '../engine/store/functions-for.ts'

export const fn = defineFunction({
  name: 'apps.list_functions',
  tier: 'read',
  says: 'Functions on this computer by name or owner.* (a read or an action, never an agent’s tool): each with its owner, line, effects and input as JSON Schema, as an agent’s loop holds them',
  input: z.object({ names: z.array(z.string().min(1)).min(1) }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading functions',
    done: (_, { summary }) => summary || 'Read them',
  },
  run({ names }, { caller }) {
    const data = functionsFor(names, caller.app)
    const absent = names.filter(
      (wish) => !wish.includes('*') && !data.some(({ name }) => name === wish),
    )
    const rest = absent.length > 0 ? `; not on this computer: ${absent.join(', ')}` : ''
    return { summary: `${count(data.length, 'function')}${rest}.`, data }
  },
})

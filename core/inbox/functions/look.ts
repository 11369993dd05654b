import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { look } from '../engine/looks/look.ts'
import { newList } from '../engine/organize/new-list.ts'

export const fn = defineFunction({
  name: 'inbox.look',
  tier: 'action',
  says: 'Look for new messages in every connected account now',
  input: z.object({}),
  effect: ['reads', 'makes'],
  story: {
    doing: () => 'Looking for new messages',
    done: (_, { summary }) => summary ?? 'Looked',
  },
  async run(_, ctx) {
    const looked = await look(ctx)
    const { kept, services, trouble } = looked
    const { fresh } = newList({ limit: 1 })
    const news = kept > 0 ? `Kept ${count(kept, 'new message')}` : 'Nothing new'
    const [first] = trouble
    return {
      state: first ? 'partial' : 'done',
      summary: `${services.length > 0 ? news : 'No accounts connected'}. New · ${fresh}.${first ? ` ${first.line}` : ''}`,
      data: { ...looked, fresh },
    }
  },
})

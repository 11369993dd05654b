import { type AgentDef, here } from '@tessary/agent'
import { defineFunction, z } from '@tessary/extension-sdk'
import { type Item, itemsIn } from '../lib/items.ts'

/** What its agent may call. */
const ALLOWED = ['pantry.list_items', 'pantry.add_item']

interface State {
  /** A line for each function allowed. */
  lines: string[]
  /** What the person has open. */
  item?: Item
}

const agent: AgentDef<State> = {
  name: 'pantry',
  owner: 'pantry',
  role: 'agent',
  runners: ['builtin'],
  session: 'chat',
  writes: [],
  allow: ALLOWED,
  empty: { lines: [] },
  directives: ({ lines, item }) =>
    [
      'You look after the person’s pantry: you say what to cook with what is there, and put in what they bought.',
      'Look into the pantry before you answer. Answer in a few short lines.',
      item ? `They have ${item.name} open: ${item.amount || 'no amount is known'}.` : '',
      `What you can call:\n${lines.join('\n')}`,
    ]
      .filter(Boolean)
      .join('\n\n'),
}

export const fn = defineFunction({
  name: 'pantry.make_answer',
  tier: 'action',
  says: 'Have the pantry’s own agent answer, or put in what was bought',
  effect: ['runs'],
  input: z.object({
    session: z.string(),
    text: z.string(),
    model: z.string(),
    effort: z.string().optional(),
    item: z.string().optional(),
  }),
  doing: 'Asking the pantry',
  done: 'Asked the pantry',
  async run({ session, text, model, effort, item: open }, { folders }) {
    const { lines, turn } = await here({ model, effort, allow: ALLOWED })
    const item = itemsIn(folders).find(({ id }) => id === open)
    const { handback } = await turn(agent, { session, text, state: { lines, item } })
    return { summary: handback.said, data: handback }
  },
})

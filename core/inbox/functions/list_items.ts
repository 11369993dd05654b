import { z } from 'zod'
import { count as counted, defineFunction } from '#packages/contracts'
import { citeRows } from '../engine/cite-rows.ts'
import { itemLine, listItems } from '../engine/search/list-items.ts'
import { timeAt } from '../engine/search/said-times.ts'

const COUNT = 20
const COUNT_MOST = 100

const MESSAGE = z.object({
  id: z.string(),
  from: z.string(),
  place: z.string(),
  account: z.string().optional(),
  when: z.number(),
  text: z.string(),
  subject: z.string().optional(),
  waiting: z.boolean(),
  link: z.string(),
})

export const fn = defineFunction({
  name: 'inbox.list_items',
  tier: 'read',
  says: 'List the messages Inbox kept, newest first: from (a name, or a list of them), since and until (1d, 7d, yesterday, a day like 2026-10-01, or a time as answers show it), words in them, account, waiting (whether they wait for the person), count (20, at most 100). Reads only what is kept',
  input: z.object({
    from: z.union([z.string(), z.array(z.string())]).optional(),
    since: z.union([z.string(), z.number()]).optional(),
    until: z.union([z.string(), z.number()]).optional(),
    words: z.string().optional(),
    account: z.string().optional(),
    waiting: z.boolean().optional(),
    count: z.int().min(1).default(COUNT),
  }),
  output: z.array(MESSAGE),
  effect: ['reads'],
  story: {
    doing: () => 'Reading what Inbox kept',
    done: (_, { summary }) => summary ?? 'Read',
  },
  run({ from = [], since, until, words = '', account: named, waiting, count }, ctx) {
    const now = ctx.now()
    const people = [from].flat().flatMap((person) => person.trim() || [])
    const account = named?.trim()
    const items = listItems(
      {
        from: people,
        since: timeAt(since, now) ?? 0,
        until: timeAt(until, now, { end: true }),
        words: words.trim(),
        account,
        waiting,
        count: Math.min(count, COUNT_MOST),
      },
      now,
    )

    const who = people.length > 0 ? ` from ${people.join(', ')}` : ''
    const where = `${who}${account ? ` in ${account}` : ''}`
    const none = `No items${where}${words ? ` with “${words}”` : ''}`
    return {
      summary: items.length > 0 ? `${counted(items.length, 'item')}${where}` : none,
      data: items.map((item) => itemLine(item, now)),
      rows: citeRows(items),
    }
  },
})

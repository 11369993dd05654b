import { z } from 'zod'
import { count, defineFunction, present, TASK_JOB } from '#packages/contracts'
import { type CutAsk, cut } from '../engine/actions/cut.ts'
import { itemOf } from '../engine/library/item-of.ts'
import { nameOf } from '../engine/library/name-of.ts'
import { thingOf } from '../engine/library/thing-of.ts'

export const fn = defineFunction({
  name: 'studio.cut',
  tier: 'action',
  says: 'Cut a video of the Library: split it into clips at its hard cuts, save one part as a clip (extract), join parts into one video, or keep it whole',
  input: z.object({
    item: z.string().min(1).describe('the video’s id'),
    how: z.enum(['split', 'extract', 'join', 'keep-whole']),
    parts: z
      .array(z.object({ start: z.number(), end: z.number() }))
      .optional()
      .describe('in seconds; else those between its cuts'),
    cuts: z.array(z.number()).optional().describe('seconds to cut at; else its own hard cuts'),
    keep_original: z
      .boolean()
      .default(false)
      .describe('split, join: the video stays in the grid beside what comes of it'),
  }),
  effect: ['makes', 'changes'],
  story: {
    doing: ({ how }) => DOING[how],
    done: (_, { summary }) => summary ?? 'Done',
  },
  background: TASK_JOB,
  run({ item: reference, how, parts, cuts, keep_original: keepOriginal }, { run }) {
    const item = itemOf(reference)
    const { id } = item
    const ask = present({ how, parts, cuts, keepOriginal, run: run.id })
    const { job, parts: ranges = [] } = cut(id, ask)
    const summary = describeCut(how, `“${nameOf(item)}”`, ranges.length)
    if (job) run.step(summary)
    return present({
      summary,
      open: thingOf(item).open,
      job: job ?? undefined,
      data: { item: id, parts: ranges },
    })
  },
})

const DOING = {
  split: 'Splitting a video into clips',
  extract: 'Saving one clip of a video',
  join: 'Joining parts of a video',
  'keep-whole': 'Keeping a video whole',
}

function describeCut(how: CutAsk['how'], name: string, parts: number): string {
  if (how === 'split') return `Splitting ${name} into ${count(parts, 'clip')}`
  if (how === 'extract') return `Saving one clip of ${name}`
  if (how === 'join') return `Joining ${count(parts, 'part')} of ${name} into one video`
  return `${name} stays whole`
}

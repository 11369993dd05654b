import { z } from 'zod'
import { badInput, count, defineFunction, type FunctionResult } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { duplicateGroups, resolveDuplicates } from '../engine/actions/duplicates.ts'
import { lineOf } from '../engine/library/item-line.ts'
import { idOf } from '../engine/library/item-of.ts'

const { trash } = platformWords()

export const fn = defineFunction({
  name: 'studio.duplicates',
  tier: 'action',
  says: `Photos, videos and sounds that the Library has several times: list the groups, or decide one, which keeps some and moves the others to ${trash}`,
  input: z.object({
    action: z.enum(['list', 'resolve']).default('list'),
    group: z.string().optional().describe('resolve: which one'),
    keep: z
      .array(z.string().min(1))
      .default([])
      .describe('resolve: the items that stay; the suggested one when left out'),
  }),
  effect: ['reads', 'changes'],
  story: {
    doing: ({ action }) =>
      action === 'list' ? 'Looking for duplicates' : 'Deciding on duplicates',
    done: (_, { summary }) => summary ?? 'Done',
  },
  undo: `Restore them from ${trash} (until it is emptied).`,
  async run({ action, group, keep }) {
    if (action === 'list') return listGroups()
    if (!group) throw badInput('Say which group.')
    const { kept: staying, trashed } = await resolveDuplicates(group, keep.map(idOf))
    return {
      summary: trashed.length
        ? `Kept ${staying.length}, moved ${trashed.length} to ${trash}`
        : 'Kept them all: not duplicates',
      data: { kept: staying, trashed },
    }
  },
})

function listGroups(): FunctionResult {
  const data = duplicateGroups().map(({ id, kind, similarity, keep, members }) => ({
    group: id,
    kind,
    similarity,
    keep,
    items: members.map((item) => ({ item: item.id, line: lineOf(item) })),
  }))
  const groups = `${count(data.length, 'group')} of duplicates`
  return { summary: data.length ? groups : 'No duplicates', data }
}

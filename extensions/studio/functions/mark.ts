import { z } from 'zod'
import { badInput, count, defineFunction, missing, present } from '#packages/contracts'
import { type Marks, mark } from '../engine/actions/mark.ts'
import { rename } from '../engine/actions/rename.ts'
import { idOf } from '../engine/library/item-of.ts'
import { nameOf } from '../engine/library/name-of.ts'

export const fn = defineFunction({
  name: 'studio.mark',
  tier: 'action',
  says: 'Mark items of the Library: a heart, a favourite, onto the Stash or back from it; or give one another name',
  input: z.object({
    items: z.array(z.string().min(1)).min(1).describe('their ids'),
    heart: z.boolean().optional(),
    fav: z.boolean().optional(),
    stash: z.boolean().optional().describe('true puts them aside, false brings them back'),
    shelf: z.string().optional().describe('stash: which shelf of it'),
    name: z.string().optional().describe('the new name of one item; its file keeps its own'),
  }),
  effect: ['changes'],
  story: {
    doing: ({ items, name }) =>
      name === undefined ? `Marking ${count(items.length, 'item')}` : 'Renaming an item',
    done: (_, { summary }) => summary ?? 'Done',
  },
  async run({ items, name, ...marks }) {
    const ids = [...new Set(items.map(idOf))]
    const markWords = describeMarks(marks)
    if (name === undefined && markWords.length === 0) {
      throw badInput('Say how to mark them.', { fix: 'Give heart, fav, stash or name.' })
    }
    const nameWords = name === undefined ? [] : [`called “${renameOne(ids, name)}”`]
    const marked = markWords.length > 0 ? await mark(ids, present(marks)) : ids.length
    if (marked === 0) throw missing('None of them is in the Library any more.')
    const summary = `${count(marked, 'item')}: ${[...nameWords, ...markWords].join(', ')}`
    return { summary, data: { items: marked } }
  },
})

/** Answers the name as it is shown. */
function renameOne(ids: string[], name: string): string {
  const [id = ''] = ids
  if (ids.length > 1) throw badInput('Only one item at a time can get another name.')
  return nameOf(rename(id, name))
}

function describeMarks({ heart, fav, stash }: Marks): string[] {
  return [
    heart === undefined ? '' : heart ? 'a heart' : 'no heart',
    fav === undefined ? '' : fav ? 'a favourite' : 'no favourite',
    stash === undefined ? '' : stash ? 'on the Stash' : 'not on the Stash',
  ].filter(Boolean)
}

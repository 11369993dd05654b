import { z } from 'zod'
import { badInput, count, defineFunction, missing, present } from '#packages/contracts'
import { type Marks, mark } from '../engine/actions/mark.ts'
import { rename } from '../engine/actions/rename.ts'
import { idOf } from '../engine/library/item-of.ts'
import { nameOf } from '../engine/library/name-of.ts'
import { thingOf } from '../engine/library/thing-of.ts'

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
    if (name !== undefined) return renameOne(items, name)
    const words = wordsFor(marks)
    if (!words) throw badInput('Say how to mark them.', { fix: 'Give heart, fav, stash or name.' })
    const ids = [...new Set(items.map(idOf))]
    const marked = await mark(ids, present(marks))
    if (marked === 0) throw missing('None of them is in the Library any more.')
    return { summary: `${count(marked, 'item')}: ${words}`, data: { items: marked } }
  },
})

function renameOne(items: string[], name: string) {
  const [reference = ''] = items
  if (items.length > 1) throw badInput('Only one item at a time can get another name.')
  const item = rename(reference, name)
  const { open } = thingOf(item)
  return { summary: `Its name is “${nameOf(item)}”`, open, data: { item: item.id } }
}

function wordsFor({ heart, fav, stash }: Marks): string {
  return [
    heart !== undefined && (heart ? 'a heart' : 'no heart'),
    fav !== undefined && (fav ? 'a favourite' : 'no favourite'),
    stash !== undefined && (stash ? 'on the Stash' : 'not on the Stash'),
  ]
    .filter(Boolean)
    .join(', ')
}

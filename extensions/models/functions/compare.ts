import { z } from 'zod'
import { andMore, capped, count, defineFunction } from '#packages/contracts'
import { SECTIONS } from '#packages/models'
import { costWords } from '../engine/cards/cost-words.ts'
import { compareView } from '../engine/views/compare-view.ts'

const MOST = 12

export const fn = defineFunction({
  name: 'models.compare',
  tier: 'read',
  says: 'The models of one kind side by side: price, speed, reach and what each is best at',
  input: z.object({ section: z.enum(SECTIONS).default('text') }),
  effect: ['reads'],
  story: {
    doing: ({ section }) => `Comparing ${section} models`,
    done: (_, { summary }) => summary || 'Compared models',
  },
  async run({ section }) {
    const data = await compareView(section)
    const { shown, more } = capped(data.models, MOST)
    const names = shown.map((card) => `${card.name} on ${card.where} (${costWords(card)})`)
    const list = names.length > 0 ? `: ${names.join(', ')}${andMore(more)}` : ''
    return { summary: `${count(data.models.length, `${section} model`)} to run${list}`, data }
  },
})

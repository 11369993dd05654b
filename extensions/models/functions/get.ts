import { z } from 'zod'
import { defineFunction, inWords, missing } from '#packages/contracts'
import { unitPrice } from '#packages/models'
import type { ModelPage } from '../engine/types.ts'
import { pageView } from '../engine/views/page-view.ts'

export const fn = defineFunction({
  name: 'models.get',
  tier: 'read',
  says: 'One model of your library: what it is best at, where it runs, what it costs and which work it does',
  input: z.object({ model: z.string().min(1) }),
  effect: ['reads'],
  story: {
    doing: ({ model }) => `Reading about ${model}`,
    done: (_, { summary }) => summary || 'Read about a model',
  },
  async run({ model }) {
    const page = await pageView(model)
    if (!page) throw missing(`There is no model “${model}” in your library.`)
    return { summary: `${page.name}: ${page.line} ${whereOf(page)}`, data: page }
  },
})

function whereOf({ runs, tier, price }: ModelPage) {
  if (runs.length === 0) return 'Nothing runs it now.'
  const cost = tier === 'free' ? 'free' : tier && unitPrice(price)
  return `It runs on ${inWords(runs.map(({ name }) => name))}${cost ? `, ${cost}` : ''}.`
}

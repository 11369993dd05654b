import { z } from 'zod'
import { defineFunction, inWords, missing } from '#packages/contracts'
import { costWords } from '../engine/cards/cost-words.ts'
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

function whereOf(page: ModelPage) {
  const names = inWords(page.runs.map(({ name }) => name))
  if (!names) return 'Nothing runs it now.'
  const cost = costWords(page)
  return `It runs on ${names}${cost ? `, ${cost}` : ''}.`
}

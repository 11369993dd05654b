import { z } from 'zod'
import { defineFunction, missing } from '#packages/contracts'
import { listed } from '../engine/store/listed.ts'
import { page } from '../engine/store/page.ts'

export const fn = defineFunction({
  name: 'apps.get',
  tier: 'read',
  says: 'One extension’s page: what it is for, what you can ask it, what it works with, what it may reach, and whether it is on your rail',
  input: z.object({ app: z.string() }),
  effect: ['reads'],
  story: {
    doing: ({ app }) => `Reading about ${app}`,
    done: (_, { summary }) => summary || 'Read the extension’s page',
  },
  async run({ app }) {
    const word = app.toLowerCase()
    const entry = listed().find(({ id, name }) => id === word || name.toLowerCase() === word)
    const itsPage = entry && (await page(entry.id))
    if (!itsPage) throw missing(`There is no extension called “${app}”.`)

    return {
      summary: `${entry.name}: ${entry.line}`,
      data: { ...entry, ...itsPage },
      open: `#/apps/${entry.id}`,
    }
  },
})

import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { readPage } from '../page/read-page.ts'

const LINK_LETTERS = 60

export const fn = defineFunction({
  name: 'web.read',
  tier: 'read',
  says: 'Read a web page by its link, as plain text (web.search finds pages; this reads one)',
  input: z.object({ link: z.string().min(4) }),
  effect: ['reads'],
  story: {
    doing: ({ link }) => `Reading ${link.replace(/^https?:\/\//i, '').slice(0, LINK_LETTERS)}`,
    done: (_, { summary }) => summary || 'Read the page',
  },
  async run({ link }, { caller }) {
    const { host, ...page } = await readPage(link, caller)
    const what = page.title ? `“${page.title}”` : host
    return { summary: `Read ${what}${page.cut ? ' (the start of it)' : ''}`, data: page }
  },
})

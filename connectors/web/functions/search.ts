import { z } from 'zod'
import { type Caller, defineFunction, line, present } from '#packages/contracts'
import { client } from '../client/index.ts'

const WORDS_LETTERS = 60

export const fn = defineFunction({
  name: 'web.search',
  tier: 'read',
  says: 'Search the web: a few results, each with its address and what it says. For facts you do not have, links nobody gave, and anything recent',
  input: z.object({
    words: z.string().trim().min(1).describe('What to look for, in a few words'),
  }),
  effect: ['reads'],
  story: {
    doing: ({ words }) => `Searching the web for ${quoted(words)}`,
    done: ({ words }) => `Searched the web for ${quoted(words)}`,
  },
  async run({ words }, { caller, run }) {
    const { text, cost } = await client.search(words, {
      for: { app: appOf(caller), role: 'quick' },
      run,
    })
    return {
      summary: `Searched the web for ${quoted(words)}`,
      data: { text },
      ...present({ cost: cost ?? undefined }),
    }
  },
})

function quoted(words: string) {
  return `“${words.length > WORDS_LETTERS ? line(words, WORDS_LETTERS - 1) : words}”`
}

/** Whose quick work it is. The agent that sets up automations works for Spaces. */
function appOf({ app, agent }: Caller): string {
  return app ?? (agent === 'automation' ? 'spaces' : agent) ?? 'chat'
}

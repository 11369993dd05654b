import { randomUUID } from 'node:crypto'
import { appendFile } from 'node:fs/promises'
import { join } from 'node:path'
import { defineFunction, z } from '@tessary/extension-sdk'

export const fn = defineFunction({
  name: 'hello.add_greeting',
  tier: 'action',
  says: 'Add a greeting to the person’s list',
  effect: ['changes'],
  input: z.object({ words: z.string().trim().min(1) }),
  doing: 'Adding a greeting',
  done: 'Added a greeting',
  async run({ words }, { folders }) {
    const greeting = { id: randomUUID(), words, at: Date.now() }
    // A line each, so that two added at once are both there.
    await appendFile(join(folders.own('greetings'), 'all.jsonl'), `${JSON.stringify(greeting)}\n`)
    return { summary: `Added “${words}”`, data: greeting }
  },
})

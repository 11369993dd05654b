import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { defineEngine } from '@tessary/extension-sdk'

export const engine = defineEngine({
  routes: {
    /** The newest first. */
    async 'GET /greetings'(_, { folders }) {
      const file = join(folders.own('greetings'), 'all.jsonl')
      const lines = await readFile(file, 'utf8').catch(noneYet)
      return lines
        .split('\n')
        .filter(Boolean)
        .map((line) => JSON.parse(line))
        .reverse()
    },
  },
})

/** The first greeting makes the file. Any other failure is the person’s to know. */
function noneYet(error: NodeJS.ErrnoException) {
  if (error.code === 'ENOENT') return ''
  throw error
}
